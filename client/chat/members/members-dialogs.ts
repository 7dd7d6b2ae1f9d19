import { Service, inject } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';

/** Opens the dialogs that add people and groups to a channel or a space. */
@Service()
export class MembersDialogs {
  private readonly dialogs = inject(LoadedDialogs);

  addToChannel(channelId: string): void {
    void this.dialogs.ask(
      () =>
        importAgain(() => import('./adding/channel-add-members.component')).then(
          (m) => m.ChannelAddMembersComponent,
        ),
      { data: { channelId } },
    );
  }

  addToSpace(spaceId: string): void {
    void this.dialogs.ask(
      () =>
        importAgain(() => import('./adding/space-add-members.component')).then(
          (m) => m.SpaceAddMembersComponent,
        ),
      { data: { spaceId } },
    );
  }
}
