import { ComponentType } from '@angular/cdk/portal';
import { Service, inject } from '@angular/core';
import { MatDialog, MatDialogConfig, MatDialogRef } from '@angular/material/dialog';
import { filter, firstValueFrom, merge } from 'rxjs';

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

/** A result goes to the first, a close without one to the second; the third hears of both. */
type DialogCallbacks<R> = [onResult?: (result: R) => void, onCancel?: () => void, onClosed?: () => void];

/** Opens every modal dialog of the client, each component type at most once at a time. */
@Service()
export class DialogService {
  private readonly dialog = inject(MatDialog);
  private readonly openDialogs = new Set<ComponentType<unknown>>();
  private readonly holds = new Set<{ handle: MatDialogRef<unknown> }>();

  /** A message with one button; there is nothing to wait for. */
  alert(message: string, title: string, buttonText = 'OK'): void {
    this.tell({ title, message, primaryButton: buttonText || 'OK' });
  }

  /** The same with the danger button. */
  alertDanger(message: string, title: string, buttonText = 'OK'): void {
    this.tell({ title, message, dangerButton: buttonText || 'OK' });
  }

  /** Runs `onYes` after the primary or danger button, `onNo` after anything else that closes it. */
  async confirm(data: DialogData, onYes?: () => void, onNo?: () => void): Promise<void> {
    const handle = this.show(DialogComponent, { width: '472px', data: { ...data }, autoFocus: false });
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

  /** A floating panel in the upper part of the window, without a visible backdrop. */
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

  /** The large centred panel of the settings. */
  openBAM<T, R = unknown>(
    component: ComponentType<T>,
    data?: object,
  ): Promise<MatDialogRef<T, R> | undefined> {
    return this.openOnce<T, R>(component, { data: { ...data, isBAM: true }, panelClass: 'bam-dialog' });
  }

  openFullPage<T, R = unknown>(
    component: ComponentType<T>,
    data?: object,
    ...callbacks: DialogCallbacks<R>
  ): Promise<MatDialogRef<T, R> | undefined> {
    return this.openOnce<T, R>(
      component,
      { data: { ...data, isFullPage: true }, panelClass: 'full-page-dialog' },
      callbacks,
    );
  }

  /** Covers the whole window with a blurred ground. */
  openPreview<T, R = unknown>(
    component: ComponentType<T>,
    data?: object,
    ...callbacks: DialogCallbacks<R>
  ): Promise<MatDialogRef<T, R> | undefined> {
    return this.openOnce<T, R>(
      component,
      {
        data: { ...data, isPreview: true },
        panelClass: 'preview-dialog',
        backdropClass: 'preview-backdrop',
      },
      callbacks,
    );
  }

  /**
   * Keeps Escape and the backdrop from closing a dialog while something in it is open that they are meant for.
   * Gives the function that lets go again.
   */
  holdOpen(handle: MatDialogRef<unknown>): () => void {
    const hold = { handle };
    this.holds.add(hold);
    return () => this.holds.delete(hold);
  }

  private isHeldOpen(handle: unknown): boolean {
    return [...this.holds].some((hold) => hold.handle === handle);
  }

  private tell(data: DialogData): void {
    void this.confirm({ ...data, showSecondaryButton: false, allowDismiss: false });
  }

  /** The type stays taken until the callbacks have run, and is free again even when one of them throws. */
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
    const handle = this.dialog.open<T, unknown, R>(component, {
      ...config,
      ariaLabel: (config.data as DialogData | undefined)?.ariaLabel ?? null,
      // Keys that follow at once belong to the dialog, not to the button that opened it.
      delayFocusTrap: false,
      // Closing by backdrop and Escape is ours: the second click of the double click that opened
      // the dialog already lands on its backdrop.
      disableClose: true,
    });
    merge(
      handle.backdropClick().pipe(filter((event) => event.detail <= 1)),
      handle.keydownEvents().pipe(filter(isPlainEscape)),
    ).subscribe((event) => {
      event.preventDefault();
      if (!this.isHeldOpen(handle)) {
        handle.close();
      }
    });
    return handle;
  }
}

function isPlainEscape(event: KeyboardEvent): boolean {
  const hasModifier = event.altKey || event.ctrlKey || event.metaKey || event.shiftKey;
  return event.key === 'Escape' && !hasModifier && !EventUtils.isComposing(event);
}

function closeResult<R>(handle: MatDialogRef<unknown, R>): Promise<R | undefined> {
  return firstValueFrom(handle.afterClosed(), { defaultValue: undefined });
}
