import { Signal, computed, effect, signal } from '@angular/core';

import { PasswordStrengthResult } from '@client/core/sign-in/password-strength';

const WAIT_MS = 500;

/**
 * Judges a new password while it is typed. A verdict counts only for the entry that it was made for, so a late
 * one never approves another password.
 */
export class PasswordCheck<Entry> {
  private readonly verdict = signal<(PasswordStrengthResult & { readonly of: Entry }) | undefined>(undefined);

  readonly isValid = computed(() => {
    const verdict = this.verdict();
    return verdict?.of === this.entry() && verdict?.validPassword === true;
  });
  /** What was wrong with the latest entry that has been judged. */
  readonly errors = computed(() => this.verdict()?.passwordErrors ?? []);

  /** `entry` gives another object for each change. The first one isn't judged. */
  constructor(
    private readonly entry: Signal<Entry>,
    private readonly judge: (entry: Entry) => Promise<PasswordStrengthResult>,
  ) {
    let first: Entry | undefined;
    effect((onCleanup) => {
      const current = this.entry();
      first ??= current;
      if (current !== first) {
        const timer = setTimeout(() => void this.check(current), WAIT_MS);
        onCleanup(() => clearTimeout(timer));
      }
    });
  }

  private async check(entry: Entry): Promise<void> {
    const nothing: PasswordStrengthResult = { validPassword: false, passwordErrors: [] };
    const result = await this.judge(entry).catch(() => nothing);
    if (entry === this.entry()) {
      this.verdict.set({ ...result, of: entry });
    }
  }
}
