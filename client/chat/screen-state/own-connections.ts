import { Signal, computed, inject } from '@angular/core';

import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ExternalConnection } from '@common/protocol/org-records';

import { connectionsOf } from './chat-section-utils';

/** What somebody of a connected org may do here: everything that at least one of their connections allows. */
export class OwnConnections {
  private readonly currentUser = inject(UsersFacade).currentUser;
  private readonly active = inject(OrgsFacade).activeExternalConnections;

  readonly list = computed((): readonly ExternalConnection[] => {
    const user = this.currentUser();
    return user?.isConnectedUser ? connectionsOf(user, this.active()) : [];
  });
  readonly canSendDMs = this.allows(({ allowDirectMessages }) => allowDirectMessages);
  /** Like `canSendDMs`, but true until it is known who the person is here. */
  readonly mayOpenDMs = computed(() => this.canSendDMs() || !this.currentUser());
  readonly canUploadFiles = this.allows(({ allowFileUploads }) => allowFileUploads);

  private allows(isAllowedBy: (connection: ExternalConnection) => boolean): Signal<boolean> {
    return computed(() => {
      const user = this.currentUser();
      const connections = this.list();
      return Boolean(user) && (connections.length === 0 || connections.some(isAllowedBy));
    });
  }
}
