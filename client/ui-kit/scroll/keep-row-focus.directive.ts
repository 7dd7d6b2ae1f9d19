import { CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import {
  DOCUMENT,
  Directive,
  ElementRef,
  afterRenderEffect,
  contentChild,
  inject,
  input,
} from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';

import { DialogService } from '../dialog/dialog.service';

/** A button in a row. The index is that of the row among those that are drawn. */
interface FocusedButton {
  readonly key?: string;
  readonly index: number;
  readonly button: number;
}

const FIRST: FocusedButton = { index: 0, button: 0 };

/**
 * Goes on a list whose rows have their key as `data-row-key`. The focus stays with its row when others come and go.
 * When that row goes, the one that takes its place gets it; in another list, the first one. After a dialog, a long list
 * scrolls to the row that the dialog was about, since the person may have given it another place.
 */
@Directive({
  selector: '[vynKeepRowFocus]',
  host: {
    '(focusin)': 'remember($event.target)',
    '(focusout)': 'forgetFor($event.relatedTarget)',
    '(document:pointerdown)': 'forgetFor($event.target)',
  },
})
export class KeepRowFocusDirective {
  /** The keys of all rows, in their order. */
  readonly vynKeepRowFocus = input.required<readonly string[]>();
  /** Tells this list from others that show in the same place. */
  readonly listId = input<unknown>();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly document = inject(DOCUMENT);
  private readonly viewport = contentChild(CdkVirtualScrollViewport);
  private readonly dialogCount = inject(DialogService).shownCount;
  private readonly dialogsAround = inject(MatDialogRef, { optional: true }) ? 1 : 0;
  /** Has the focus, or had it before its row went. */
  private focused: FocusedButton | undefined;
  /** After a dialog, until the row of that button is in view. */
  private isSought = false;

  constructor() {
    let shownId: unknown;
    let hadDialog = false;
    afterRenderEffect((onCleanup) => {
      this.vynKeepRowFocus();
      if (this.focused && this.listId() !== shownId) {
        this.focused = FIRST;
      }
      shownId = this.listId();
      if (this.dialogCount() > this.dialogsAround) {
        hadDialog = true;
      } else {
        this.isSought ||= hadDialog;
        hadDialog = false;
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
    this.focused = target instanceof HTMLButtonElement ? this.placeOf(target) : undefined;
  }

  /** Menus and dialogs of a row give the focus back. */
  protected forgetFor(target: EventTarget | null): void {
    const isBeside = target instanceof Element && layerOf(target) === layerOf(this.host);
    if (isBeside && !this.host.contains(target)) {
      this.focused = undefined;
    }
  }

  private placeOf(button: HTMLButtonElement): FocusedButton {
    const rows = this.rows();
    const index = rows.findIndex((row) => row.contains(button));
    const row = rows[index];
    return row ? { key: row.dataset['rowKey'], index, button: buttonsIn(row).indexOf(button) } : FIRST;
  }

  private restore(): void {
    const { focused } = this;
    // Without the row, the focus is on the page or on the dialog around the list.
    if (focused && this.document.activeElement?.contains(this.host)) {
      const rows = this.rows();
      const row = rows.find(({ dataset }) => dataset['rowKey'] === focused.key);
      const position = this.vynKeepRowFocus().indexOf(focused.key ?? '');
      if (row) {
        buttonsIn(row)[focused.button]?.focus({ preventScroll: !this.isSought });
      } else if (this.isSought && position >= 0) {
        this.viewport()?.scrollToIndex(position);
        return;
      } else {
        const next = rows[Math.min(focused.index, rows.length - 1)];
        next?.querySelector('button')?.focus({ preventScroll: true });
      }
    }
    this.isSought = false;
  }

  private rows(): readonly HTMLElement[] {
    return [...this.host.querySelectorAll<HTMLElement>('[data-row-key]')];
  }
}

const buttonsIn = (row: Element): readonly HTMLButtonElement[] => [...row.querySelectorAll('button')];

/** The dialog or menu that an element is in; nothing on the page itself. */
const layerOf = (element: Element) => element.closest('.cdk-overlay-pane, .cdk-overlay-backdrop');
