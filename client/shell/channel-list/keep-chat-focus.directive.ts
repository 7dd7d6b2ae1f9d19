import { DOCUMENT, Directive, ElementRef, afterEveryRender, inject } from '@angular/core';

const ROWS = '[data-chat-id]';

/**
 * Goes on the list of chats. When the row with the focus is moved to another section, the focus goes with it; when it
 * disappears, the row that takes its place gets it.
 */
@Directive({ selector: '[halvioKeepChatFocus]', host: { '(focusin)': 'remember($event)' } })
export class KeepChatFocusDirective {
  private readonly list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly document = inject(DOCUMENT);
  private focused: { readonly row: HTMLElement; readonly index: number } | undefined;

  constructor() {
    afterEveryRender(() => {
      if (this.focused && !this.focused.row.isConnected) {
        this.follow(this.focused);
      }
    });
  }

  protected remember({ target }: FocusEvent): void {
    const row = (target as Element).closest<HTMLElement>(ROWS);
    this.focused = row ? { row, index: this.rows().indexOf(row) } : undefined;
  }

  private follow({ row, index }: { readonly row: HTMLElement; readonly index: number }): void {
    const focused = this.document.activeElement;
    if (focused?.closest('.cdk-overlay-container')) {
      // The row was moved or removed by a dialog, which gives the focus back when it closes.
      return;
    }
    this.focused = undefined;
    if (focused === this.document.body) {
      const rows = this.rows();
      const moved = rows.find(({ dataset }) => dataset['chatId'] === row.dataset['chatId']);
      (moved ?? rows[index] ?? rows.at(-1))?.querySelector('a')?.focus();
    }
  }

  private rows(): HTMLElement[] {
    return [...this.list.querySelectorAll<HTMLElement>(ROWS)];
  }
}
