import { Service, inject } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import { LoadComponent } from '@client/ui-kit/commands/loaded-component.component';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';

import type { CreateChannelDialogData } from './create-channel-dialog.component';
import type { CreateDmDialogData } from './create-dm-dialog.component';
import type { NameSectionDialogData } from './name-section-dialog.component';

const loadCreateChannel = () =>
  importAgain(() => import('./create-channel-dialog.component')).then((m) => m.CreateChannelDialogComponent);
const loadCreateDm = () =>
  importAgain(() => import('./create-dm-dialog.component')).then((m) => m.CreateDmDialogComponent);
const loadNameSection = () =>
  importAgain(() => import('./name-section-dialog.component')).then((m) => m.NameSectionDialogComponent);
const loadBrowseChannels = () =>
  importAgain(() => import('./browse-channels-dialog.component')).then(
    (m) => m.BrowseChannelsDialogComponent,
  );
const loadCreateSpace = () =>
  importAgain(() => import('./create-space-dialog.component')).then((m) => m.CreateSpaceDialogComponent);
const loadGoTo = () =>
  importAgain(() => import('../go-to/go-to-dialog.component')).then((m) => m.GoToDialogComponent);

/** The dialogs of the shell itself. */
@Service()
export class ShellDialogs {
  private readonly dialogs = inject(LoadedDialogs);

  constructor() {
    this.dialogs.prepare(
      loadGoTo,
      loadCreateChannel,
      loadCreateDm,
      loadNameSection,
      loadBrowseChannels,
      loadCreateSpace,
    );
  }

  readonly createChannel = (data: CreateChannelDialogData = {}): void => this.open(loadCreateChannel, data);
  readonly createDirectMessage = (data: CreateDmDialogData = {}): void => this.open(loadCreateDm, data);
  readonly nameSection = (data: NameSectionDialogData): void => this.open(loadNameSection, data);
  readonly browseChannels = (): void => this.open(loadBrowseChannels);
  readonly createSpace = (): void => this.open(loadCreateSpace);
  readonly goTo = (): void =>
    this.dialogs.open(loadGoTo, (dialog, dialogs) =>
      dialogs.openSpotlight(dialog, { data: { ariaLabel: 'Go to' } }),
    );

  private open(load: LoadComponent, data: object = {}): void {
    void this.dialogs.ask(load, { data });
  }
}
