import { ComponentType } from '@angular/cdk/portal';
import { Service, inject } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';

import type { CreateChannelDialogData } from './create-channel-dialog.component';
import type { CreateDmDialogData } from './create-dm-dialog.component';
import type { NameSectionDialogData } from './name-section-dialog.component';

/** The dialogs of the shell itself. Each loads when it is first needed. */
@Service()
export class ShellDialogs {
  private readonly dialogs = inject(LoadedDialogs);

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

  readonly goTo = (): void =>
    this.dialogs.open(
      () => importAgain(() => import('../go-to/go-to-dialog.component')).then((m) => m.GoToDialogComponent),
      (dialog, dialogs) => dialogs.openSpotlight(dialog, { data: { ariaLabel: 'Go to' } }),
    );

  private open<Module>(
    load: () => Promise<Module>,
    pick: (module: Module) => ComponentType<unknown>,
    data: object = {},
  ): void {
    void this.dialogs.ask(() => importAgain(load).then(pick), { data });
  }
}
