import { DOCUMENT, Directive, ElementRef, afterRenderEffect, inject, input } from '@angular/core';

/** Moves the focus to the next row when the row that has it is removed from a list. */
@Directive({ selector: '[halvioKeepRowFocus]', host: { '(focusin)': 'remember()' } })
export class KeepRowFocusDirective {
  /** Any value that changes with the rows. */
  readonly halvioKeepRowFocus = input.required<unknown>();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly document = inject(DOCUMENT);
  private focusedRow: Element | undefined;
  private focusedIndex = 0;

  constructor() {
    afterRenderEffect(() => {
      this.halvioKeepRowFocus();
      const isLost = this.document.activeElement === this.document.body;
      if (isLost && this.focusedRow?.isConnected === false) {
        const rows = this.rows();
        rows[Math.min(this.focusedIndex, rows.length - 1)]?.querySelector('button')?.focus();
      }
    });
  }

  protected remember(): void {
    const rows = this.rows();
    this.focusedIndex = rows.findIndex((row) => row.contains(this.document.activeElement));
    this.focusedRow = rows[this.focusedIndex];
  }

  private rows(): Element[] {
    return [...this.host.querySelectorAll('li')];
  }
}
