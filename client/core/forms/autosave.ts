import {
  ApplicationRef,
  DestroyRef,
  WritableSignal,
  afterNextRender,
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
  /** The record in the store, with the changes of other people. Undefined for a new record, which isn't saved automatically. */
  readonly stored: () => Fields | undefined;
  /** The values for a new record. */
  readonly blank: Fields;
  /**
   * Gets only the fields that this person has changed, and the whole record with them for services that replace it. It
   * reports its failures itself.
   */
  readonly save: (changes: Partial<Fields>, record: Fields) => Promise<unknown>;
  /** The delay in milliseconds after a change of the given fields. Another change starts it anew. */
  readonly pause: (changed: readonly (keyof Fields)[]) => number;
  /** The fields with invalid values. Nothing is saved while there are some, except when the form is closed. */
  readonly invalid?: () => readonly (keyof Fields)[];
  /** Saves the other fields even while some are invalid. */
  readonly savesValidFields?: boolean;
}

/**
 * The values of a form that saves each change by itself. Several people may edit the same record: only changed fields
 * are sent, and fields that weren't touched follow the record.
 */
export class Autosave<Fields extends object> {
  private readonly senders = inject(Senders);
  /** That of the application, because the form may go away while something waits. */
  private readonly injector = inject(ApplicationRef).injector;

  /**
   * The changes in the request that is under way. Once the form is closed all that were saved stay here, because
   * the record is no longer followed.
   */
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
  /** The changes that couldn't be saved. They are sent again with the next change, never on their own. */
  private refused: Partial<Fields> = {};
  private timer: ReturnType<typeof setTimeout> | undefined;
  private last = Promise.resolve();
  private isClosed = false;

  constructor(private readonly options: AutosaveOptions<Fields>) {
    effect(() => {
      const changes = this.changes();
      untracked(() => this.schedule(changes));
    });
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.timer);
      this.isClosed = true;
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

  /** Requests never overlap, so that the newest value is the last to arrive. */
  private enqueue(asSender: AsSender, isLeaving = false): void {
    this.last = this.last.then(() => this.send(asSender, isLeaving));
  }

  private async send(asSender: AsSender, isLeaving: boolean): Promise<void> {
    const invalid = this.options.invalid?.() ?? [];
    if (invalid.length > 0 && !isLeaving && !this.options.savesValidFields) {
      return;
    }
    const all = this.changes();
    const names = (Object.keys(all) as (keyof Fields)[]).filter((name) => !invalid.includes(name));
    const changes = pick<Partial<Fields>>(all, names);
    if (names.length === 0) {
      return;
    }
    const saved = this.sent();
    this.sent.set({ ...saved, ...changes });
    try {
      await asSender(() => this.options.save(changes, this.expected() ?? this.options.blank));
      this.refused = {};
      // Most records come through an input, which gets the saved one with the next rendering.
      await new Promise<void>((resolve) => afterNextRender(resolve, { injector: this.injector }));
      if (!this.isClosed) {
        this.sent.set({});
      }
    } catch {
      this.refused = changes;
      const typed = pick(this.values(), names);
      this.sent.set(saved);
      this.values.update((values) => ({ ...values, ...typed }));
    }
  }
}
