import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { RoleRequestsApi } from '@client/core/api/chat/role-requests-api';
import { withoutIds } from '@client/core/facade/collection-state';
import { EntityStateHelper } from '@client/core/facade/entity-state-helper';
import { Loader } from '@client/core/facade/loader';
import { RequestStatus } from '@client/core/records/chat-enums';
import { HalvioRequest } from '@client/core/records/chat-records';

import { ChatStore } from '../chat-store';
import { ChatSocketHandlers } from '../socket/chat-socket';
import { withFields } from '../with-fields';
import { withRequestPending } from './members';

type RoleRequest = Pick<HalvioRequest, 'channelId' | 'spaceId' | 'request'>;

/** The requests for other roles that the signed-in person can decide, and the marks at those they are about. */
export class RoleRequests {
  private readonly api = inject(RoleRequestsApi);
  private readonly list: Loader<''>;

  constructor(private readonly store: ChatStore) {
    const { state } = store;
    this.list = store.loader({
      read: () => this.api.getHalvioRequests(),
      held: () => state.halvioRequests.entities(),
      write: (requests) => {
        const decidable = requests.filter((request) => request.recipientCanCompleteRequest);
        EntityStateHelper.setEntitiesSync(decidable, state, 'halvioRequests', true);
      },
      failure: 'There was an error loading the space requests.',
    });
  }

  readonly socketHandlers: ChatSocketHandlers = {
    HalvioRequestCreated: ({ requestId: id, type: _event, ...fields }) => {
      this.markMember(fields, true);
      if (fields.recipientCanCompleteRequest) {
        const request = { ...fields, id, status: RequestStatus.Pending };
        EntityStateHelper.setEntitySync(request, this.store.state, 'halvioRequests');
      }
    },
    HalvioRequestCompleted: ({ requestId, ...fields }) => {
      this.markMember(fields, false);
      this.forget(requestId);
    },
    HalvioRequestDeleted: ({ requestId }) => this.forget(requestId),
  };

  readonly initializeHalvioRequests = (): Promise<void> => this.list.load();

  private markMember({ channelId, spaceId, request }: RoleRequest, isPending: boolean): void {
    const { targetUserId } = request;
    this.store.patchChat(channelId ?? '', (chat) =>
      withFields(chat, { memberships: withRequestPending(chat.memberships, targetUserId, isPending) }),
    );
    this.store.patchSpace(spaceId ?? '', (space) =>
      withFields(space, { memberships: withRequestPending(space.memberships, targetUserId, isPending) }),
    );
  }

  private forget(requestId: string): void {
    patchState(this.store.state, ({ halvioRequests }) => ({
      halvioRequests: withoutIds(halvioRequests, [requestId]),
    }));
  }
}
