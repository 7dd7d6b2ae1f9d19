/*
 * Opens the two dialogs for adding members, whose code comes through dynamic imports and so isn't
 * part of what loads with this service. The constructor hands both loaders over in advance, and
 * each method later asks with the same loader and the id of its place.
 */
import { Service, inject } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';

const loadForChannel = () =>
  importAgain(() => import('./adding/channel-add-members.component')).then(
    (m) => m.ChannelAddMembersComponent,
  );
const loadForSpace = () =>
  importAgain(() => import('./adding/space-add-members.component')).then((m) => m.SpaceAddMembersComponent);

/** Opens the dialogs that add people and groups to a channel or a space. */
@Service()
export class MembersDialogs {
  private readonly dialogs = inject(LoadedDialogs);

  constructor() {
    this.dialogs.prepare(loadForChannel, loadForSpace);
  }

  addToChannel(channelId: string): void {
    void this.dialogs.ask(loadForChannel, { data: { channelId } });
  }

  addToSpace(spaceId: string): void {
    void this.dialogs.ask(loadForSpace, { data: { spaceId } });
  }
}
