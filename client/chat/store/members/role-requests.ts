import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { InternalChatV1Api } from '@client/core/api/chat/internal-chat-v1-api';
import { withoutIds } from '@client/core/facade/collection-state';
import { EntityStateHelper } from '@client/core/facade/entity-state-helper';
import { StillBelongs } from '@client/core/facade/generation';
import { SharedLoad } from '@client/core/facade/shared-load';
import { LoggerService } from '@client/core/logging/logger.service';
import { RequestStatus } from '@client/core/records/chat-enums';
import { HalvioRequest } from '@client/core/records/chat-records';

import { ChatStore } from '../chat-store';
import { ChatSocketHandlers } from '../socket/chat-socket';
import { withFields } from '../with-fields';
import { withRequestPending } from './members';

type RoleRequest = Pick<HalvioRequest, 'channelId' | 'spaceId' | 'request'>;

/** The requests for other roles that the signed-in person can decide, and the marks at those they are about. */
export class RoleRequests {
  private readonly api = inject(InternalChatV1Api);
  private readonly logger = inject(LoggerService);
  private readonly shared = new SharedLoad((isNewest) => this.load(isNewest));

  constructor(private readonly store: ChatStore) {}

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

  /** Once; after a failure the next call tries again. Never rejects. */
  readonly initializeHalvioRequests = (): Promise<void> =>
    this.store.state.hasLoadedHalvioRequests() ? Promise.resolve() : this.shared.start();

  /** What is on its way belongs to a session or connection that has ended. */
  forgetLoad(): void {
    this.shared.forget();
  }

  private async load(isNewest: StillBelongs): Promise<void> {
    this.logger.debug('[HalvioFacade] Loading halvio requests');
    const requests = this.api
      .getHalvioRequests()
      .then((list) => list.filter((request) => request.recipientCanCompleteRequest));
    try {
      await EntityStateHelper.replaceEntities(requests, this.store.state, 'halvioRequests', {
        errorMessage: 'There was an error loading the space requests.',
      });
      if (isNewest()) {
        patchState(this.store.state, { hasLoadedHalvioRequests: true });
      }
    } catch (error) {
      this.logger.error('[HalvioFacade] Failed to load halvio requests', error);
    }
  }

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
