import { ComponentType } from '@angular/cdk/portal';
import { Service, inject } from '@angular/core';

import { Feedback } from '@client/core/feedback/feedback';
import { importAgain } from '@client/core/utils/async/import-again';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';

import type { CreateChannelDialogData } from './create-channel-dialog.component';
import type { CreateDmDialogData } from './create-dm-dialog.component';
import type { NameSectionDialogData } from './name-section-dialog.component';

/** The dialogs of the shell itself. Each loads when it is first needed. */
@Service()
export class ShellDialogs {
  private readonly dialogs = inject(DialogService);
  private readonly feedback = inject(Feedback);

  readonly createChannel = (data: CreateChannelDialogData = {}): void =>
    this.open(
      () => import('./create-channel-dialog.component'),
      (m) => m.CreateChannelDialogComponent,
      data,
    );

  readonly createDirectMessage = (data: CreateDmDialogData = {}): void =>
    this.open(
      () => import('./create-dm-dialog.component'),
      (m) => m.CreateDmDialogComponent,
      data,
    );

  readonly nameSection = (data: NameSectionDialogData): void =>
    this.open(
      () => import('./name-section-dialog.component'),
      (m) => m.NameSectionDialogComponent,
      data,
    );

  readonly browseChannels = (): void =>
    this.open(
      () => import('./browse-channels-dialog.component'),
      (m) => m.BrowseChannelsDialogComponent,
    );

  readonly createSpace = (): void =>
    this.open(
      () => import('./create-space-dialog.component'),
      (m) => m.CreateSpaceDialogComponent,
    );

  private open<Module>(
    load: () => Promise<Module>,
    pick: (module: Module) => ComponentType<unknown>,
    data: object = {},
  ): void {
    importAgain(load).then(
      (module) => this.dialogs.open(pick(module), { data }),
      (error: unknown) => this.feedback.showError("This couldn't be opened. Please try again.", error),
    );
  }
}
