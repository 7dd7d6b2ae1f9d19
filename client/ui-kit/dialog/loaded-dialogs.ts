import { DOCUMENT, Service, Type, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { filter, merge } from 'rxjs';

import '@client/core/bus/core-bus-events';
import { ServiceBus } from '@client/core/bus/service-bus';
import { Feedback } from '@client/core/feedback/feedback';
import { loadEarly } from '@client/core/first-screen/load-early';
import { AppVersionService } from '@client/core/logging/app-version.service';
import { leavings } from '@client/core/router-state/chosen-pages';

import { LoadComponent } from '../commands/loaded-component.component';
import { DialogOptions, DialogService } from './dialog.service';

interface LoadedDialogOptions extends DialogOptions {
  /** Opens it even over what the person has opened meanwhile, since they haven't asked for it and couldn't do so again. */
  isUrgent?: boolean;
}

/** Opens dialogs whose code is loaded when it is first needed. */
@Service()
export class LoadedDialogs {
  private readonly dialogs = inject(DialogService);
  private readonly feedback = inject(Feedback);
  private readonly document = inject(DOCUMENT);
  private readonly isOutdated = inject(AppVersionService).hasNewVersion;
  /**
   * How often the person has left for another page, or opened a panel beside it. A dialog that was asked for before
   * doesn't open then.
   */
  private moves = 0;
  private readonly prepared = new Map<LoadComponent, Type<unknown>>();

  constructor() {
    const openedPanels = inject(ServiceBus).on('right-panel:opened').pipe(filter(Boolean));
    merge(leavings(inject(Router)), openedPanels)
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.moves++);
  }

  /**
   * Loads dialogs soon after the first screen. They then open before the next key arrives, which is often meant for their
   * first field. Call it in a constructor.
   */
  prepare(...loads: readonly LoadComponent[]): void {
    loadEarly(...loads.map((load) => async () => this.prepared.set(load, await load())));
  }

  /** Opens a dialog that has its own way to open, such as a panel or a sheet. */
  open(load: LoadComponent, show: (dialog: Type<unknown>, dialogs: DialogService) => unknown): void {
    void this.load(load).then((dialog) => dialog && show(dialog, this.dialogs));
  }

  /** Opens a dialog and gives what the person chooses there; nothing if it ends without a choice. */
  async ask<Result>(
    load: LoadComponent,
    { isUrgent, ...options }: LoadedDialogOptions = {},
  ): Promise<Result | undefined> {
    const dialog = await this.load(load, isUrgent);
    let choice: Result | undefined;
    if (dialog) {
      await this.dialogs.open<unknown, Result>(dialog, options, (result) => (choice = result));
    }
    return choice;
  }

  /**
   * Loads the dialog; nothing if that fails, or if the person has opened something else meanwhile. On a slow network,
   * the control that was pressed shows that it is on the way.
   */
  private async load(load: LoadComponent, isUrgent = false): Promise<Type<unknown> | undefined> {
    const { moves } = this;
    const loading = this.prepared.get(load) ?? load();
    // A menu returns the focus to its button only after its command has run.
    await Promise.resolve();
    const pressed = this.document.activeElement?.closest('button, a, li');
    pressed?.classList.add('awaits-dialog');
    try {
      const dialog = await loading;
      return isUrgent || moves === this.moves ? dialog : undefined;
    } catch {
      this.tellOfFailure();
      return undefined;
    } finally {
      pressed?.classList.remove('awaits-dialog');
    }
  }

  /** Tells that code couldn't be loaded. Also used for pages. */
  tellOfFailure(): void {
    this.feedback.showError(
      this.isOutdated()
        ? 'Only the new version of Halvio can open this. Please refresh the page.'
        : "This couldn't be opened. Please try again.",
    );
  }
}
