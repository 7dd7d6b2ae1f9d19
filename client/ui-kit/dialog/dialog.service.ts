import { ComponentType } from '@angular/cdk/portal';
import { DOCUMENT, Service, computed, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialog, MatDialogConfig, MatDialogRef, MatDialogState } from '@angular/material/dialog';
import { filter, firstValueFrom, fromEvent, merge } from 'rxjs';

import '@client/core/bus/core-bus-events';
import { ServiceBus } from '@client/core/bus/service-bus';
import { EventUtils } from '@client/core/utils/event-utils';

import { DialogData } from './dialog-data';
import { DialogComponent } from './dialog.component';

/** Sizes are style lengths such as "440px" or "95vw". */
export interface DialogOptions {
  /** "480px" by default. */
  width?: string;
  height?: string;
  minWidth?: string;
  maxWidth?: string;
  minHeight?: string;
  maxHeight?: string;
  /** What the opened component finds under `MAT_DIALOG_DATA`; its frame reads the `DialogData` in it. */
  data?: object;
  altPanelClass?: string;
}

/** `onResult` runs after a close with a result, `onCancel` after one without, `onClosed` after both. */
type DialogCallbacks<R> = [onResult?: (result: R) => void, onCancel?: () => void, onClosed?: () => void];

interface PageCover {
  readonly handle: MatDialogRef<unknown>;
  readonly opener: Element | null;
  readonly isWhole: boolean;
}

const SHEET = 'sheet-dialog';
const FULL_PAGE = 'full-page-dialog';
const PREVIEW = 'preview-dialog';
const COVERING: readonly unknown[] = [SHEET, FULL_PAGE, PREVIEW];
const SETTINGS = 'bam-dialog';
/**
 * What a click outside of it closes, although a dialog lies below: menus and lists, the emoji panel, the suggestions of
 * editors, and the countries of a phone number.
 */
const POPUPS = [
  '.cdk-overlay-connected-position-bounding-box > :not(.mat-mdc-tooltip-panel)',
  '.emoji-container.show',
  '.halvio-quill-mention-container',
  '.phone-countries:popover-open',
].join();

/** Opens every modal dialog of the client, each component type at most once at a time. */
@Service()
export class DialogService {
  private readonly dialog = inject(MatDialog);
  private readonly document = inject(DOCUMENT);
  private readonly openDialogs = new Set<ComponentType<unknown>>();
  private readonly holds = new Set<{ handle: MatDialogRef<unknown> }>();
  private readonly count = signal(0);
  readonly shownCount = this.count.asReadonly();
  readonly isAnyShown = computed(() => this.count() > 0);
  private readonly covers = signal<readonly PageCover[]>([]);
  /** The open dialogs that leave nothing of the page to see. */
  readonly pageCovers = computed(() => this.covers().filter(({ isWhole }) => isWhole));
  /** Whether an open dialog hides what people would read or use on the page. */
  readonly hidesPage = computed(() => this.covers().length > 0);
  private readonly displaced = new Set<MatDialogRef<unknown>>();
  /** Whether something lay above the dialogs when the pointer went down: the click closes only that. */
  private closesPopup = false;
  private descriptions = 0;

  constructor() {
    // Dialogs belong to whoever was signed in, and would lie over the sign-in page.
    inject(ServiceBus)
      .on('Logout')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.dialog.closeAll());
    fromEvent(this.document, 'pointerdown', { capture: true })
      .pipe(takeUntilDestroyed())
      .subscribe(() => (this.closesPopup = this.document.querySelector(POPUPS) !== null));
    // Who goes back or forward in the history leaves what most dialogs are about.
    fromEvent(window, 'popstate')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.closeUnlessHeld(this.dialog.openDialogs));
  }

  /** Shows a message with one button. */
  alert(message: string, title: string, buttonText = 'OK'): void {
    this.tell({ title, message, primaryButton: buttonText || 'OK' });
  }

  /** Like `alert`, with a danger button. */
  alertDanger(message: string, title: string, buttonText = 'OK'): void {
    this.tell({ title, message, dangerButton: buttonText || 'OK' });
  }

  /** Runs `onYes` after the primary or danger button, `onNo` after anything else that closes it. */
  async confirm(data: DialogData, onYes?: () => void, onNo?: () => void): Promise<void> {
    if (isInMenu(this.document.activeElement)) {
      await menuClosed();
    }
    const descriptionId = `vyn-dialog-description-${this.descriptions++}`;
    const handle = this.show(DialogComponent, {
      width: '472px',
      data: { ...data, descriptionId },
      ariaDescribedBy: descriptionId,
      autoFocus: false,
    });
    if (await closeResult(handle)) {
      onYes?.();
    } else {
      onNo?.();
    }
  }

  open<T, R = unknown>(
    component: ComponentType<T>,
    options: DialogOptions,
    ...callbacks: DialogCallbacks<R>
  ): Promise<MatDialogRef<T, R> | undefined> {
    return this.openOnce<T, R>(
      component,
      { width: '480px', ...options, autoFocus: false, panelClass: options.altPanelClass || [] },
      callbacks,
    );
  }

  /** Opens a floating panel in the upper part of the window, without a visible backdrop. */
  openSpotlight<T, R = unknown>(
    component: ComponentType<T>,
    options: DialogOptions,
    ...callbacks: DialogCallbacks<R>
  ): Promise<MatDialogRef<T, R> | undefined> {
    return this.openOnce<T, R>(
      component,
      {
        width: '480px',
        ...options,
        data: { ...options.data, isSpotlight: true },
        autoFocus: false,
        panelClass: 'spotlight-dialog',
        backdropClass: 'spotlight-backdrop',
        position: { top: '15vh' },
      },
      callbacks,
    );
  }

  /** Opens the large panel in the middle of the page, such as the settings. */
  openBAM<T, R = unknown>(
    component: ComponentType<T>,
    data?: object,
  ): Promise<MatDialogRef<T, R> | undefined> {
    return this.openOnce<T, R>(component, { data: { ...data, isBAM: true }, panelClass: SETTINGS });
  }

  /** Opens a sheet that slides up over the page and leaves a strip of it free at the top. */
  openSheet<T, R = unknown>(
    component: ComponentType<T>,
    data?: object,
  ): Promise<MatDialogRef<T, R> | undefined> {
    return this.openOnce<T, R>(component, {
      data,
      panelClass: SHEET,
      position: { bottom: '0' },
      enterAnimationDuration: '300ms',
      exitAnimationDuration: '300ms',
    });
  }

  openFullPage<T, R = unknown>(
    component: ComponentType<T>,
    data?: object,
    ...callbacks: DialogCallbacks<R>
  ): Promise<MatDialogRef<T, R> | undefined> {
    return this.openOnce<T, R>(
      component,
      { data: { ...data, isFullPage: true }, panelClass: FULL_PAGE },
      callbacks,
    );
  }

  /** Opens a dialog over the whole window, with a blurred background. */
  openPreview<T, R = unknown>(
    component: ComponentType<T>,
    data?: object,
    ...callbacks: DialogCallbacks<R>
  ): Promise<MatDialogRef<T, R> | undefined> {
    return this.openOnce<T, R>(
      component,
      {
        data: { ...data, isPreview: true },
        panelClass: PREVIEW,
        backdropClass: 'preview-backdrop',
      },
      callbacks,
    );
  }

  /** Closes the dialogs that hide the page or much of it, because something there needs the person now. */
  uncoverPage(): void {
    for (const { handle, opener } of this.covers()) {
      this.displaced.add(handle);
      handle.afterClosed().subscribe(() => {
        this.displaced.delete(handle);
        // The dialog has returned the focus, which is now for what the person has chosen.
        if (opener instanceof HTMLElement && opener === this.document.activeElement) {
          opener.blur();
        }
      });
      handle.close();
    }
  }

  /** True while dialogs close for something on the page, and not because the person has finished there. */
  get isUncovering(): boolean {
    return this.displaced.size > 0;
  }

  /**
   * Keeps Escape, clicks on the backdrop and steps in the history from closing a dialog, while something in it would be
   * lost or needs them. Returns the function that ends this.
   */
  holdOpen(handle: MatDialogRef<unknown>): () => void {
    const hold = { handle };
    this.holds.add(hold);
    return () => this.holds.delete(hold);
  }

  private closeUnlessHeld(handles: readonly MatDialogRef<unknown>[]): void {
    const held = [...this.holds].map(({ handle }) => handle);
    handles.filter((handle) => !held.includes(handle)).forEach((handle) => handle.close());
  }

  private tell(data: DialogData): void {
    void this.confirm({ ...data, showSecondaryButton: false, allowDismiss: false });
  }

  /**
   * Opens a dialog unless one of this type is open. The type is free again once the callbacks have run, even
   * if one of them throws.
   */
  private async openOnce<T, R>(
    component: ComponentType<T>,
    config: MatDialogConfig,
    [onResult, onCancel, onClosed]: DialogCallbacks<R> = [],
  ): Promise<MatDialogRef<T, R> | undefined> {
    if (this.openDialogs.has(component)) {
      return undefined;
    }
    this.openDialogs.add(component);
    try {
      if (isInMenu(this.document.activeElement)) {
        await menuClosed();
      }
      const handle = this.show<T, R>(component, config);
      const result = await closeResult(handle);
      if (result && onResult) {
        onResult(result);
      } else {
        onCancel?.();
      }
      onClosed?.();
      return handle;
    } finally {
      this.openDialogs.delete(component);
    }
  }

  private show<T, R>(component: ComponentType<T>, config: MatDialogConfig): MatDialogRef<T, R> {
    const opener = this.document.activeElement;
    const handle = this.dialog.open<T, unknown, R>(component, {
      ...config,
      ariaLabel: (config.data as DialogData | undefined)?.ariaLabel ?? null,
      // Moves the focus at once, so that the next keys reach the dialog and not the button that opened it.
      delayFocusTrap: false,
      // A dialog that fades away would still take the keys that are meant for the page behind it.
      exitAnimationDuration: config.exitAnimationDuration ?? '0ms',
      // The service closes dialogs itself, since some are held open, and the second click of a double click that
      // opened one doesn't count.
      disableClose: true,
      closeOnNavigation: false,
    });
    if (config.exitAnimationDuration) {
      handle.beforeClosed().subscribe(() => {
        this.document.getElementById(handle.id)?.setAttribute('inert', '');
        if (opener instanceof HTMLElement) {
          opener.focus();
        }
      });
    }
    this.count.update((count) => count + 1);
    const isWhole = COVERING.includes(config.panelClass);
    if (isWhole || config.panelClass === SETTINGS) {
      this.covers.update((covers) => [...covers, { handle, opener, isWhole }]);
    }
    handle.afterClosed().subscribe(() => {
      this.covers.update((covers) => covers.filter((cover) => cover.handle !== handle));
      this.count.update((count) => count - 1);
      this.keepFocus();
    });
    merge(
      handle.backdropClick().pipe(filter((event) => event.detail <= 1 && !this.closesPopup)),
      handle.keydownEvents().pipe(filter(isPlainEscape)),
    ).subscribe((event) => {
      event.preventDefault();
      // Of two quick presses of Escape the second one is meant for the dialog below.
      const meant = isOpen(handle) ? handle : this.dialog.openDialogs.findLast(isOpen);
      this.closeUnlessHeld(meant ? [meant] : []);
    });
    return handle;
  }

  /**
   * Gives the focus to the dialog below, and not to the page behind them, when the element that opened a dialog has
   * gone by its end.
   */
  private keepFocus(): void {
    const below = this.document.getElementById(this.dialog.openDialogs.findLast(isOpen)?.id ?? '');
    if (below && this.document.activeElement === this.document.body) {
      (below.querySelector<HTMLElement>('[cdkFocusInitial]:not([inert] *)') ?? below).focus();
    }
  }
}

/**
 * A menu returns the focus to its button only after its command has run. A dialog that opens later than that returns
 * it to the button as well; otherwise it would return it to an entry of the closed menu.
 */
const menuClosed = () => Promise.resolve();
const isInMenu = (element: Element | null) => Boolean(element?.closest('[role=menu]'));

const isOpen = (handle: MatDialogRef<unknown>): boolean => handle.getState() === MatDialogState.OPEN;

function isPlainEscape(event: KeyboardEvent): boolean {
  const hasModifier = event.altKey || event.ctrlKey || event.metaKey || event.shiftKey;
  // In a menu of the dialog the key closes only the menu.
  const isInMenu = event.target instanceof Element && event.target.closest('.cdk-menu') !== null;
  // A key that is held a little too long after it has closed something else closes no dialog.
  return (
    event.key === 'Escape' && !event.repeat && !hasModifier && !isInMenu && !EventUtils.isComposing(event)
  );
}

/** The first answer counts: until the dialog has gone, another key may still reach one of its buttons. */
async function closeResult<R>(handle: MatDialogRef<unknown, R>): Promise<R | undefined> {
  let result: R | undefined;
  handle.beforeClosed().subscribe((first) => (result = first));
  await firstValueFrom(handle.afterClosed(), { defaultValue: undefined });
  return result;
}
