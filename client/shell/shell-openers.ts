import { ComponentType } from '@angular/cdk/portal';
import { Service, inject } from '@angular/core';

import { Feedback } from '@client/core/feedback/feedback';
import { importAgain } from '@client/core/utils/import-again';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';

import type { CreateChannelDialogData } from './dialogs/create-channel-dialog.component';
import type { CreateDmDialogData } from './dialogs/create-dm-dialog.component';
import type { NameSectionDialogData } from './dialogs/name-section-dialog.component';

type Opener<Data = void> = (data: Data) => void;

/**
 * What the controls around the chat and the shortcuts open; each loads when it is first needed. A control whose
 * opener is missing doesn't show.
 */
@Service()
export class ShellOpeners {
  private readonly dialogs = inject(DialogService);
  private readonly feedback = inject(Feedback);

  readonly createChannel?: Opener<CreateChannelDialogData> = (data) =>
    this.open(
      () => import('./dialogs/create-channel-dialog.component'),
      (m) => m.CreateChannelDialogComponent,
      data,
    );
  readonly createDirectMessage?: Opener<CreateDmDialogData> = (data) =>
    this.open(
      () => import('./dialogs/create-dm-dialog.component'),
      (m) => m.CreateDmDialogComponent,
      data,
    );
  readonly nameSection?: Opener<NameSectionDialogData> = (data) =>
    this.open(
      () => import('./dialogs/name-section-dialog.component'),
      (m) => m.NameSectionDialogComponent,
      data,
    );
  readonly browseChannels?: Opener = () =>
    this.open(
      () => import('./dialogs/browse-channels-dialog.component'),
      (m) => m.BrowseChannelsDialogComponent,
    );
  readonly createSpace?: Opener = () =>
    this.open(
      () => import('./dialogs/create-space-dialog.component'),
      (m) => m.CreateSpaceDialogComponent,
    );

  /** Shows the current space. */
  readonly spaceSettings?: Opener;
  readonly channelSettings?: Opener<string>;
  /** A to-do about a chat. */
  readonly createTodo?: Opener<string>;
  /** Shows a second chat beside the main one. */
  readonly splitView?: Opener<string>;
  /** Joins the call of a room. */
  readonly joinCallRoom?: Opener<string>;
  /** The person's own settings, at the apps that they have connected. */
  readonly connectedApps?: Opener;

  /** Where all of the person's orgs are. */
  readonly organizations?: Opener;
  /** Roles that people ask for. */
  readonly requests?: Opener;
  readonly notificationSettings?: Opener;
  readonly userStatus?: Opener;
  readonly accountSettings?: Opener;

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
