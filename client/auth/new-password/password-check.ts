import { DestroyRef, Signal, computed, effect, inject, signal } from '@angular/core';

import { PasswordStrengthResult } from '@client/core/sign-in/password-strength';

const WAIT_MS = 500;
const RETRY_MS = 3000;
const LATE_MS = 400;

/**
 * Judges a new password while it is typed. A verdict counts only for the entry that it was made for, so a late
 * one never approves another password.
 */
export class PasswordCheck<Entry> {
  private readonly verdict = signal<(PasswordStrengthResult & { readonly of: Entry }) | undefined>(undefined);
  /** The newest entry whose verdict is late. */
  private readonly late = signal<Entry | undefined>(undefined);
  private running: { readonly of: Entry; readonly end: Promise<void> } | undefined;
  private retry: ReturnType<typeof setTimeout> | undefined;

  readonly isValid = computed(() => {
    const verdict = this.verdict();
    return verdict?.of === this.entry() && verdict?.validPassword === true;
  });
  /** True while the person has to wait for a verdict, which should show. */
  readonly isLate = computed(() => {
    const entry = this.entry();
    return this.late() === entry && this.verdict()?.of !== entry;
  });
  /** What was wrong with the latest entry that has been judged. */
  readonly errors = computed(() => this.verdict()?.passwordErrors ?? []);

  /** `entry` gives another object for each change. The first one isn't judged. */
  constructor(
    private readonly entry: Signal<Entry>,
    private readonly judge: (entry: Entry) => Promise<PasswordStrengthResult>,
  ) {
    let first: Entry | undefined;
    inject(DestroyRef).onDestroy(() => clearTimeout(this.retry));
    effect((onCleanup) => {
      const current = this.entry();
      first ??= current;
      if (current !== first) {
        const timer = setTimeout(() => void this.check(current), WAIT_MS);
        onCleanup(() => clearTimeout(timer));
      }
    });
  }

  /** Judges the entry at once, for whoever doesn't wait until the button is enabled. */
  async approves(): Promise<boolean> {
    await this.check(this.entry());
    return this.isValid();
  }

  private check(entry: Entry): Promise<void> {
    if (this.running?.of !== entry) {
      this.running = { of: entry, end: this.ask(entry) };
    }
    return this.running.end;
  }

  private async ask(entry: Entry): Promise<void> {
    setTimeout(() => this.late.set(entry), LATE_MS);
    const result = await this.judge(entry).catch(() => undefined);
    if (entry !== this.entry()) {
      return;
    }
    if (result) {
      this.verdict.set({ ...result, of: entry });
    } else {
      // Forgets the attempt: nobody should have to change a good password only because the network was away.
      this.running = undefined;
      clearTimeout(this.retry);
      this.retry = setTimeout(() => void this.check(entry), RETRY_MS);
    }
  }
}
