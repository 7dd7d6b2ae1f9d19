import { signal } from '@angular/core';

import { withMarked } from '../marked-ids';

/** Knows for which records a command is still running. */
export class BusyIds {
  private readonly ids = signal<ReadonlySet<string>>(new Set());

  has(id: string): boolean {
    return this.ids().has(id);
  }

  /** Marks the records until the command has ended, whatever has come of it. */
  async during<Result>(ids: readonly string[], command: () => Promise<Result>): Promise<Result> {
    this.ids.update((busy) => withMarked(busy, ids, true));
    try {
      return await command();
    } finally {
      this.ids.update((busy) => withMarked(busy, ids, false));
    }
  }
}
