import { Service, signal } from '@angular/core';

import { withoutKey } from '@client/core/utils/without-key';

/** A task or group that couldn't be created. */
export interface UnsavedItem {
  readonly key: string;
  readonly text: string;
  /** The display order behind which a task stands. */
  readonly after: number;
  /** The row keys of the others at the time when it was written. */
  readonly besides: readonly string[];
}

/**
 * What people typed and the service didn't take. It outlasts the card, which goes when it is scrolled away. Only its
 * owner sees it: edits are found by the row keys of their tasks, new tasks by that of their to-do, and new groups by
 * the person's id.
 */
@Service()
export class UnsavedTexts {
  private readonly edits = signal<ReadonlyMap<string, string>>(new Map());
  private readonly items = signal<ReadonlyMap<string, readonly UnsavedItem[]>>(new Map());

  // The functions below read signals, so that templates and `computed` follow them.
  readonly editOf = (taskKey: string) => this.edits().get(taskKey);
  readonly newIn = (place: string) => this.items().get(place) ?? [];

  keepEdit(taskKey: string, text: string): void {
    this.edits.update((edits) => new Map(edits).set(taskKey, text));
  }

  dropEdit(taskKey: string): void {
    if (this.edits().has(taskKey)) {
      this.edits.update((edits) => withoutKey(edits, taskKey));
    }
  }

  keepNew(place: string, news: Omit<UnsavedItem, 'key'>): void {
    const item = { ...news, key: crypto.randomUUID() };
    this.items.update((items) => new Map(items).set(place, [...(items.get(place) ?? []), item]));
  }

  /** Drops what has been created after all: after a long outage it stands among the others. */
  dropCreated(place: string, others: readonly Pick<UnsavedItem, 'key' | 'text'>[]): void {
    this.newIn(place)
      .filter(({ text, besides }) => others.some((one) => one.text === text && !besides.includes(one.key)))
      .forEach(({ key }) => this.dropNew(place, key));
  }

  dropNew(place: string, itemKey: string): void {
    const left = this.newIn(place).filter(({ key }) => key !== itemKey);
    if (left.length < this.newIn(place).length) {
      this.items.update((items) => new Map(items).set(place, left));
    }
  }
}
