import { WritableSignal, signal } from '@angular/core';

/** Which rows of a chat have been drawn. Each has a signal of its own, so that only its day is drawn again. */
export class DrawnRows {
  private readonly rows = new Map<string, WritableSignal<boolean>>();

  has(messageId: string): boolean {
    return this.of(messageId)();
  }

  add(messageIds: readonly string[]): void {
    messageIds.forEach((id) => this.of(id).set(true));
  }

  private of(messageId: string): WritableSignal<boolean> {
    const known = this.rows.get(messageId);
    if (known) {
      return known;
    }
    const added = signal(false);
    this.rows.set(messageId, added);
    return added;
  }
}
