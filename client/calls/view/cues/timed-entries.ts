import { signal } from '@angular/core';

import { withoutKey } from '@client/core/utils/without-key';

/** Entries that go by themselves after a while. One that comes again starts anew, behind the others. */
export class TimedEntries<Entry> {
  private readonly entries = signal<ReadonlyMap<string, Entry>>(new Map());
  private readonly timers = new Map<string, ReturnType<typeof setTimeout>>();

  /** The entries in the order in which they came. */
  readonly all = this.entries.asReadonly();

  constructor(private readonly lifeMs: number) {}

  add(id: string, entry: Entry): void {
    this.remove(id);
    this.entries.update((entries) => new Map([...entries, [id, entry]]));
    this.timers.set(
      id,
      setTimeout(() => this.remove(id), this.lifeMs),
    );
  }

  remove(id: string): void {
    clearTimeout(this.timers.get(id));
    if (this.timers.delete(id)) {
      this.entries.update((entries) => withoutKey(entries, id));
    }
  }

  clear(): void {
    this.timers.forEach((timer) => clearTimeout(timer));
    this.timers.clear();
    this.entries.set(new Map());
  }
}
