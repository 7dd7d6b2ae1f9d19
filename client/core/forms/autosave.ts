import {
  DestroyRef,
  WritableSignal,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';

import { AsSender, Senders } from '../http/senders';
import { differences, followed, isSame, pick } from './field-changes';

export interface AutosaveOptions<Fields extends object> {
  /** What the service has by now, also from other people. Nothing for what doesn't exist yet: that isn't saved here. */
  readonly stored: () => Fields | undefined;
  /** What a new form starts with. */
  readonly blank: Fields;
  /** Gets only what this person has changed. Whoever fails has told why. */
  readonly save: (changes: Partial<Fields>) => Promise<unknown>;
  /** How long to wait for more, in milliseconds, by the fields that have just changed. */
  readonly pause: (changed: readonly (keyof Fields)[]) => number;
  /** Fields that can't be saved as they are. The others wait for them as long as the form is there. */
  readonly invalid?: () => readonly (keyof Fields)[];
}

/**
 * The values of a form that saves itself. Several people may look after the same record: each sends only what they
 * changed, and the fields that they leave alone follow the others.
 */
export class Autosave<Fields extends object> {
  private readonly senders = inject(Senders);

  /** On its way to the service. */
  private readonly sent = signal<Partial<Fields>>({});
  private readonly expected = computed((): Fields | undefined => {
    const stored = this.options.stored();
    return stored && { ...stored, ...this.sent() };
  });

  readonly values: WritableSignal<Fields> = linkedSignal<Fields, Fields>({
    source: () => this.expected() ?? this.options.blank,
    computation: (now, previous) => (previous ? followed(previous.value, previous.source, now) : now),
  });

  private readonly changes = computed(
    (): Partial<Fields> => {
      const expected = this.expected();
      return expected ? differences(this.values(), expected) : {};
    },
    { equal: isSame },
  );
  private seen: Partial<Fields> = {};
  /** What the service wouldn't take goes out again with the next change, not by itself. */
  private refused: Partial<Fields> = {};
  private timer: ReturnType<typeof setTimeout> | undefined;
  private last = Promise.resolve();

  constructor(private readonly options: AutosaveOptions<Fields>) {
    effect(() => {
      const changes = this.changes();
      untracked(() => this.schedule(changes));
    });
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.timer);
      this.enqueue(this.senders.fixed(), true);
    });
  }

  private schedule(changes: Partial<Fields>): void {
    const changed = Object.keys(differences({ ...this.seen, ...changes }, this.seen)) as (keyof Fields)[];
    this.seen = changes;
    clearTimeout(this.timer);
    if (Object.keys(changes).length > 0 && !isSame<Partial<Fields>>(changes, this.refused)) {
      const asSender = this.senders.fixed();
      this.timer = setTimeout(() => this.enqueue(asSender), this.options.pause(changed));
    }
  }

  /** One after the other, so that the service ends with the newest. */
  private enqueue(asSender: AsSender, isLeaving = false): void {
    this.last = this.last.then(() => this.send(asSender, isLeaving));
  }

  private async send(asSender: AsSender, isLeaving: boolean): Promise<void> {
    const invalid = this.options.invalid?.() ?? [];
    if (invalid.length > 0 && !isLeaving) {
      return;
    }
    const all = this.changes();
    const names = (Object.keys(all) as (keyof Fields)[]).filter((name) => !invalid.includes(name));
    const changes = pick<Partial<Fields>>(all, names);
    if (names.length === 0) {
      return;
    }
    this.sent.set(changes);
    try {
      await asSender(() => this.options.save(changes));
      this.refused = {};
      this.sent.set({});
    } catch {
      this.refused = changes;
      const typed = pick(this.values(), names);
      this.sent.set({});
      this.values.update((values) => ({ ...values, ...typed }));
    }
  }
}
