import { DOCUMENT, Directive, ElementRef, afterRenderEffect, inject, input } from '@angular/core';

import { DialogService } from '@client/ui-kit/dialog/dialog.service';

/** When the file row that has the focus goes, the one that takes its place gets it; in another list, the first one. */
@Directive({
  selector: '[halvioKeepRowFocus]',
  host: {
    '(focusin)': 'remember($event.target)',
    '(focusout)': 'forgetFor($event.relatedTarget)',
    '(document:pointerdown)': 'forgetFor($event.target)',
  },
})
export class KeepRowFocusDirective {
  /** Any value that changes with the rows. */
  readonly halvioKeepRowFocus = input.required<unknown>();
  /** Tells this list from others that show in the same place. */
  readonly listId = input<unknown>();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly document = inject(DOCUMENT);
  private readonly hasDialog = inject(DialogService).isAnyShown;
  /** Of the row that has the focus, or had it before it went. */
  private index: number | undefined;

  constructor() {
    let shownId: unknown;
    afterRenderEffect((onCleanup) => {
      this.halvioKeepRowFocus();
      if (this.index !== undefined && this.listId() !== shownId) {
        this.index = 0;
      }
      shownId = this.listId();
      if (!this.hasDialog()) {
        this.restore();
        // Long lists draw their new rows later, and how much later depends on the browser.
        const drawn = new MutationObserver(() => this.restore());
        drawn.observe(this.host, { childList: true, subtree: true });
        onCleanup(() => drawn.disconnect());
      }
    });
  }

  protected remember(target: EventTarget | null): void {
    // A field gives the focus back itself.
    const isButton = target instanceof HTMLButtonElement;
    const index = this.rows().findIndex((row) => row.contains(target as Node));
    this.index = isButton ? Math.max(0, index) : undefined;
  }

  /** Menus and dialogs of a row give the focus back. */
  protected forgetFor(target: EventTarget | null): void {
    const isOf = target instanceof Element && !target.closest('.cdk-overlay-container');
    if (isOf && !this.host.contains(target)) {
      this.index = undefined;
    }
  }

  private restore(): void {
    if (this.index !== undefined && this.document.activeElement === this.document.body) {
      const rows = this.rows();
      rows[Math.min(this.index, rows.length - 1)]?.querySelector('button')?.focus({ preventScroll: true });
    }
  }

  private rows(): readonly Element[] {
    return [...this.host.querySelectorAll('halvio-file-row')];
  }
}
