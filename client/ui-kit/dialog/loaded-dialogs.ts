import { DOCUMENT, Service, Type, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router } from '@angular/router';
import { filter, merge } from 'rxjs';

import '@client/core/bus/core-bus-events';
import { ServiceBus } from '@client/core/bus/service-bus';
import { Feedback } from '@client/core/feedback/feedback';
import { AppVersionService } from '@client/core/logging/app-version.service';
import { leavings } from '@client/core/router-state/chosen-pages';

import { LoadComponent } from '../commands/loaded-component.component';
import { DialogOptions, DialogService } from './dialog.service';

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

  constructor() {
    const openedPanels = inject(ServiceBus).on('right-panel:opened').pipe(filter(Boolean));
    merge(leavings(inject(Router)), openedPanels)
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.moves++);
  }

  /** Opens the dialog unless the person has opened something else meanwhile, which it would cover. */
  open(load: LoadComponent, show: (dialog: Type<unknown>) => unknown): void {
    const { moves } = this;
    this.load(load).then(
      (dialog) => moves === this.moves && show(dialog),
      () => this.tellOfFailure(),
    );
  }

  /** Waits for what the person chooses there; nothing if they close the dialog without a choice. */
  async ask<Result>(load: LoadComponent, options: DialogOptions): Promise<Result | undefined> {
    const dialog = await this.load(load).catch(() => this.tellOfFailure());
    let choice: Result | undefined;
    if (dialog) {
      await this.dialogs.open<unknown, Result>(dialog, options, (result) => (choice = result));
    }
    return choice;
  }

  /** Loads the dialog. On a slow network, the control that was pressed shows that it is on the way. */
  private async load(load: LoadComponent): Promise<Type<unknown>> {
    const loading = load();
    // A menu returns the focus to its button only after its command has run.
    await Promise.resolve();
    const pressed = this.document.activeElement?.closest('button, a, li');
    pressed?.classList.add('awaits-dialog');
    return loading.finally(() => pressed?.classList.remove('awaits-dialog'));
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
