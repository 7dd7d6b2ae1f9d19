import { Service, inject } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';

/** Opens the dialogs that add people and groups to a channel or a space. */
@Service()
export class MembersDialogs {
  private readonly loaded = inject(LoadedDialogs);
  private readonly dialogs = inject(DialogService);

  addToChannel(channelId: string): void {
    this.loaded.open(
      () =>
        importAgain(() => import('./adding/channel-add-members.component')).then(
          (m) => m.ChannelAddMembersComponent,
        ),
      (dialog) => this.dialogs.open(dialog, { data: { channelId } }),
    );
  }

  addToSpace(spaceId: string): void {
    this.loaded.open(
      () =>
        importAgain(() => import('./adding/space-add-members.component')).then(
          (m) => m.SpaceAddMembersComponent,
        ),
      (dialog) => this.dialogs.open(dialog, { data: { spaceId } }),
    );
  }
}
