import { WritableSignal, signal } from '@angular/core';

import { MessageListRow } from './message-rows';
import { RowMove, messageIdOf } from './row-visibility';

/** At most so many selected rows are drawn at once for copying. */
const MAX_COPIED = 500;

function isSelected(element: HTMLElement): boolean {
  const selection = getSelection();
  return selection?.type === 'Range' && selection.containsNode(element, true);
}

/** Whether somebody writes, selects or chooses something in a row. */
const isInUse = (element: HTMLElement) =>
  element.matches(':focus-within, :has(.editing, .context-menu-open)') || isSelected(element);

/**
 * Which rows of a chat are drawn: those near the view. The others are blanks of the height that they had, so that a
 * long history costs no more than a short one. Each has a signal of its own, so that only its day is drawn again.
 */
export class DrawnRows {
  private readonly rows = new Map<string, WritableSignal<boolean | undefined>>();
  private readonly heights = new WeakMap<MessageListRow, number>();
  /** Rows that are far from the view but still drawn, because somebody uses them. */
  private readonly leaving = new Map<string, HTMLElement>();

  constructor(private readonly rowWith: (messageId: string) => MessageListRow | undefined) {}

  isDrawn({ message, eager }: MessageListRow): boolean {
    return this.of(message.id)() ?? eager;
  }

  /** The height of a row that isn't drawn. */
  heightOf(row: MessageListRow): number {
    return this.heights.get(row) ?? row.estimatedHeight;
  }

  draw(messageId: string): void {
    this.leaving.delete(messageId);
    this.of(messageId).set(true);
  }

  /**
   * Draws the rows of a selection, which may have blanks between its ends. They go again when nothing is
   * selected any more.
   */
  drawSelected(elements: Iterable<HTMLElement>): void {
    for (const element of [...elements].filter(isSelected).slice(0, MAX_COPIED)) {
      this.draw(messageIdOf(element));
      this.leaving.set(messageIdOf(element), element);
    }
  }

  move(moves: readonly RowMove[]): void {
    for (const { element, isNear } of moves) {
      const id = messageIdOf(element);
      const row = this.rowWith(id);
      if (isNear) {
        this.draw(id);
      } else if (!row || this.isDrawn(row)) {
        this.leaving.set(id, element);
      }
    }
    for (const [id, element] of this.leaving) {
      if (!element.isConnected) {
        this.leaving.delete(id);
        // Forgets whether the row was drawn: if it comes back, that is decided anew.
        this.of(id).set(undefined);
      } else if (!isInUse(element)) {
        this.leaving.delete(id);
        this.leave(id, element);
      }
    }
  }

  private leave(id: string, element: HTMLElement): void {
    const row = this.rowWith(id);
    if (row && this.isDrawn(row)) {
      this.heights.set(row, element.getBoundingClientRect().height);
    }
    this.of(id).set(false);
  }

  private of(messageId: string): WritableSignal<boolean | undefined> {
    const known = this.rows.get(messageId);
    if (known) {
      return known;
    }
    const added = signal<boolean | undefined>(undefined);
    this.rows.set(messageId, added);
    return added;
  }
}
