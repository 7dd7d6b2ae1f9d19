import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { ChatReference } from '@client/core/api/chat/chat-paths';
import { RequestAnswer, RoleRequest, RoleRequestsApi } from '@client/core/api/chat/role-requests-api';
import { withEntities, withMerged, withoutIds } from '@client/core/facade/collection-state';
import { Loader } from '@client/core/facade/loader';
import { ServerEventHandlers } from '@client/core/socket/server-events';
import { RequestStatus } from '@common/protocol/chat-enums';
import { HalvioRequest } from '@common/protocol/chat-records';

import { ChatStore } from '../chat-store';
import { StoreCommands } from '../store-commands';
import { withFields } from '../with-fields';
import { withRequestPending } from './members';

type MemberRequest = Pick<HalvioRequest, 'channelId' | 'spaceId' | 'request'>;

/** How a request is answered, and the words that tell about it. */
interface Decision {
  readonly ofChannel: (channel: ChatReference) => Promise<RequestAnswer | null>;
  readonly ofSpace: (spaceId: string) => Promise<RequestAnswer | null>;
  readonly doing: string;
  readonly done: string;
}

/** The requests for other roles that the signed-in person can decide, and the marks at those they are about. */
export class RoleRequests {
  private readonly api = inject(RoleRequestsApi);
  private readonly commands: StoreCommands;
  private readonly list: Loader<''>;

  constructor(private readonly store: ChatStore) {
    const { state } = store;
    this.commands = new StoreCommands(store);
    this.list = store.loader({
      read: () => this.api.getHalvioRequests(),
      held: () => state.halvioRequests.entities(),
      write: (requests) => {
        const decidable = requests.filter((request) => request.recipientCanCompleteRequest);
        patchState(state, ({ halvioRequests }) => ({
          halvioRequests: withEntities(halvioRequests, decidable),
        }));
      },
      failure: 'There was an error loading the space requests.',
    });
  }

  readonly socketHandlers: ServerEventHandlers = {
    HalvioRequestCreated: ({ requestId: id, type: _event, ...fields }) => {
      this.markMember(fields, true);
      if (fields.recipientCanCompleteRequest) {
        const request = { ...fields, id, status: RequestStatus.Pending };
        patchState(this.store.state, ({ halvioRequests }) => ({
          halvioRequests: withMerged(halvioRequests, [request]),
        }));
      }
    },
    HalvioRequestCompleted: ({ requestId, ...fields }) => {
      this.markMember(fields, false);
      this.forget(requestId);
    },
    HalvioRequestDeleted: ({ requestId, request, ...place }) => {
      if (request) {
        this.markMember({ ...place, request }, false);
      }
      this.forget(requestId);
    },
  };

  readonly initializeHalvioRequests = (): Promise<void> => this.list.load();
  readonly status = () => this.list.status();

  readonly createChannelRequest = (chatId: string, request: RoleRequest): Promise<void> =>
    this.commands.runOnChat(chatId, {
      send: (chat) => this.api.createChannelRequest(chat, request),
      success: 'Channel request created successfully.',
      failure: 'There was an error creating the channel request.',
    });

  readonly createSpaceRequest = async (spaceId: string, request: RoleRequest): Promise<void> => {
    await this.commands.run({
      send: () => this.api.createSpaceRequest(spaceId, request),
      success: 'Space request created successfully.',
      failure: 'There was an error creating the space request.',
    });
  };

  readonly approveHalvioRequest = (requestId: string): Promise<void> =>
    this.decide(requestId, {
      ofChannel: (channel) => this.api.approveChannelRequest(channel, requestId),
      ofSpace: (spaceId) => this.api.approveSpaceRequest(spaceId, requestId),
      doing: 'approving',
      done: 'approved',
    });
  readonly denyHalvioRequest = (requestId: string): Promise<void> =>
    this.decide(requestId, {
      ofChannel: (channel) => this.api.denyChannelRequest(channel, requestId),
      ofSpace: (spaceId) => this.api.denySpaceRequest(spaceId, requestId),
      doing: 'denying',
      done: 'denied',
    });

  /** Answers a request. The event that follows removes it from the list. */
  private async decide(requestId: string, { ofChannel, ofSpace, doing, done }: Decision): Promise<void> {
    const request = this.store.state.halvioRequests().entityMap.get(requestId);
    if (!request) {
      return;
    }
    const { channelId, spaceId = '' } = request;
    await this.commands.run({
      send: () => (channelId ? ofChannel({ id: channelId, spaceId }) : ofSpace(spaceId)),
      success: (answer) =>
        answer?.isOutdated
          ? 'Nothing was changed: this person has another role by now. The request is removed.'
          : `Space request ${done} successfully.`,
      failure: `There was an error ${doing} the ${channelId ? 'channel' : 'space'} request.`,
    });
  }

  private markMember({ channelId, spaceId, request }: MemberRequest, isPending: boolean): void {
    const { targetUserId } = request;
    this.store.patchChat(channelId ?? '', (chat) =>
      withFields(chat, { memberships: withRequestPending(chat.memberships, targetUserId, isPending) }),
    );
    this.store.patchSpace(spaceId ?? '', (space) =>
      withFields(space, { memberships: withRequestPending(space.memberships, targetUserId, isPending) }),
    );
  }

  private forget(requestId: string): void {
    this.list.changed();
    patchState(this.store.state, ({ halvioRequests }) => ({
      halvioRequests: withoutIds(halvioRequests, [requestId]),
    }));
  }
}
