import { Service } from '@angular/core';

interface UnsavedEdit {
  /** What the message said when the edit began. */
  readonly source: string;
  readonly text: string;
}

/** What people are writing in place of messages, so that it outlives the rows that it is written in. */
@Service()
export class UnsavedEdits {
  private readonly edits = new Map<string, UnsavedEdit>();

  /** Nothing when the message has changed meanwhile. */
  get(messageId: string, source: string): string | undefined {
    const edit = this.edits.get(messageId);
    return edit?.source === source ? edit.text : undefined;
  }

  keep(messageId: string, edit: UnsavedEdit): void {
    this.edits.set(messageId, edit);
  }

  forget(messageId: string): void {
    this.edits.delete(messageId);
  }
}
