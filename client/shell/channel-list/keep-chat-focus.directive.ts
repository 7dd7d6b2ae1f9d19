import { DOCUMENT, Directive, ElementRef, afterEveryRender, inject } from '@angular/core';

/** A row is a chat; outside of chats, a whole section. */
const ROWS = ['[data-chat-id]', 'halvio-section'];

interface FocusedRow {
  readonly row: HTMLElement;
  readonly kind: string;
  readonly index: number;
}

/**
 * Goes on the list of chats. When the row with the focus is moved to another section, the focus goes with it; when it
 * disappears, the row that takes its place gets it.
 */
@Directive({ selector: '[halvioKeepChatFocus]', host: { '(focusin)': 'remember($event)' } })
export class KeepChatFocusDirective {
  private readonly list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly document = inject(DOCUMENT);
  private focused: FocusedRow | undefined;

  constructor() {
    afterEveryRender(() => {
      if (this.focused && !this.focused.row.isConnected) {
        this.follow(this.focused);
      }
    });
  }

  protected remember({ target }: FocusEvent): void {
    [this.focused] = ROWS.flatMap((kind) => {
      const row = (target as Element).closest<HTMLElement>(kind);
      return row ? { row, kind, index: this.rows(kind).indexOf(row) } : [];
    });
  }

  private follow({ row, kind, index }: FocusedRow): void {
    const focused = this.document.activeElement;
    if (focused?.closest('.cdk-overlay-container')) {
      // The row was moved or removed by a dialog, which gives the focus back when it closes.
      return;
    }
    this.focused = undefined;
    if (focused === this.document.body) {
      const rows = this.rows(kind);
      const chatId = row.dataset['chatId'];
      const moved = rows.find(({ dataset }) => chatId && dataset['chatId'] === chatId);
      (moved ?? rows[index] ?? rows.at(-1))?.querySelector<HTMLElement>('a, button')?.focus();
    }
  }

  private rows(kind: string): HTMLElement[] {
    return [...this.list.querySelectorAll<HTMLElement>(kind)];
  }
}
