import { InteractivityChecker } from '@angular/cdk/a11y';
import { OverlayContainer } from '@angular/cdk/overlay';
import { DOCUMENT, DestroyRef, Directive, ElementRef, inject } from '@angular/core';

const CONTROLS = 'button, a[href], input, textarea, [tabindex]';
const ROW = '[data-row-key]';

/**
 * Goes around a list. When the row with the focus disappears, the one that takes its place gets it, or the same row where
 * it is drawn anew. Elements with a `data-row-key` are rows; outside of them, each control is one. Lists that sort their
 * rows anew, or draw only those in view, have `vynKeepRowFocus`.
 */
@Directive({
  selector: '[vynKeepFocus]',
  host: { '(focusin)': 'remember($event)', '(document:pointerdown)': 'forget($event)' },
})
export class KeepFocusDirective {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly document = inject(DOCUMENT);
  private readonly checker = inject(InteractivityChecker);
  private readonly layers = inject(OverlayContainer).getContainerElement();
  private focused: HTMLElement | undefined;
  private index = 0;
  /** The place of the control in its row. */
  private place = 0;
  /** Elements that fade out disappear long after the last rendering. */
  private readonly changes = new MutationObserver(() => this.follow());

  constructor() {
    inject(DestroyRef).onDestroy(() => this.changes.disconnect());
  }

  protected remember({ target }: FocusEvent): void {
    const control = target as HTMLElement;
    this.focused = control.closest<HTMLElement>(ROW) ?? control;
    this.index = this.rowsLike(this.focused).indexOf(this.focused);
    this.place = controlsIn(this.focused).indexOf(control);
    this.changes.observe(this.host, { childList: true, subtree: true });
    this.changes.observe(this.layers, { childList: true });
  }

  /** Whoever has clicked elsewhere on the page isn't brought back. Menus and dialogs belong to the list. */
  protected forget({ target }: Event): void {
    if (!this.host.contains(target as Node) && !this.layers.contains(target as Node)) {
      this.changes.disconnect();
    }
  }

  private follow(): void {
    const { focused, index } = this;
    const { activeElement, body } = this.document;
    const layer = activeElement?.closest('.cdk-overlay-pane');
    // A menu or dialog above the list gives the focus back when it closes.
    if (!focused || focused.isConnected || (layer && !layer.contains(this.host))) {
      return;
    }
    this.changes.disconnect();
    if (activeElement === body) {
      const rows = this.rowsLike(focused);
      const { rowKey } = focused.dataset;
      const moved = rows.filter(({ dataset }) => rowKey && dataset['rowKey'] === rowKey).flatMap(controlsIn);
      const others = [...rows.slice(index), ...rows.slice(0, index).reverse()].flatMap(controlsIn);
      [...moved.slice(this.place), ...moved, ...others]
        .find((control) => this.checker.isFocusable(control))
        ?.focus();
    }
  }

  private rowsLike(row: HTMLElement): HTMLElement[] {
    const kind = row.matches(ROW) ? row.localName + ROW : CONTROLS;
    return [...this.host.querySelectorAll<HTMLElement>(kind)];
  }
}

const controlsIn = (row: HTMLElement) => [row, ...row.querySelectorAll<HTMLElement>(CONTROLS)];
