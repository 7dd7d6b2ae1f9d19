import { computed, signal } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { ChatStore } from '../chat-store';
import { SectionList, SectionListChange } from './section-rules';

interface Pending {
  readonly change: SectionListChange;
  readonly isAccepted: boolean;
}

const withAll = (sections: SectionList, pending: readonly Pending[]) =>
  pending.reduce((list, { change }) => change(list), sections);

/**
 * Changes of sections show at once, on top of the state that the service has told. They stay there until an
 * event confirms them: events of earlier changes still carry older lists.
 */
export class PendingSectionChanges {
  private readonly pending = signal<readonly Pending[]>([]);
  private last: Promise<unknown> = Promise.resolve();

  constructor(private readonly store: ChatStore) {
    store.generation.follow({
      onReset: () => this.pending.set([]),
      onReload: () => this.keepAccepted(),
    });
  }

  readonly shown = computed(() => withAll(this.store.state.sections(), this.pending()));

  /**
   * Changes are sent one after the other, since each request names a whole list: `send` gets the sections as
   * they are to be.
   */
  async run(change: SectionListChange, send: (sections: SectionList) => Promise<unknown>): Promise<void> {
    const belongs = this.store.generation.ofCommand();
    const added: Pending = { change, isAccepted: false };
    this.pending.update((pending) => [...pending, added]);
    const sent = this.last.then(async () => {
      const pending = this.pending();
      const before = withAll(this.store.state.sections(), pending.slice(0, pending.indexOf(added)));
      const after = change(before);
      if (belongs() && after !== before) {
        await send(after);
      }
    });
    this.last = sent.catch(() => undefined);
    try {
      await sent;
      this.replace(added, { change, isAccepted: true });
      this.settle();
    } catch (error) {
      this.replace(added);
      throw error;
    }
  }

  /** Drops the changes that the service has confirmed. */
  settle(): void {
    const sections = this.store.state.sections();
    this.pending.update((pending) =>
      pending.filter(({ change, isAccepted }) => !isAccepted || change(sections) !== sections),
    );
  }

  /**
   * After a gap in the live connection no event confirms earlier changes: those that were accepted become
   * part of the sections.
   */
  private keepAccepted(): void {
    const accepted = this.pending().filter(({ isAccepted }) => isAccepted);
    patchState(this.store.state, ({ sections }) => ({ sections: withAll(sections, accepted) }));
    this.settle();
  }

  private replace(former: Pending, ...successor: readonly Pending[]): void {
    this.pending.update((pending) => pending.flatMap((one) => (one === former ? successor : [one])));
  }
}
