import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { InternalChatV1Api } from '@client/core/api/chat/internal-chat-v1-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { CollectionState, withEntities, withMerged, withoutIds } from '@client/core/facade/collection-state';
import { EntityStateHelper } from '@client/core/facade/entity-state-helper';
import { Feedback } from '@client/core/feedback/feedback';
import { ReadInformationResponse } from '@client/core/records/chat-records';

import { ChatStore } from '../chat-store';
import { RefreshQueue } from '../members/refresh-queue';
import { ChatSocketHandlers } from '../socket/chat-socket';
import { ReadInformation, countedFor, toReadInformation } from './read-information';

/** Keeps what is unread: by chat in this org, as totals for the person's other orgs. */
export class UnreadCounts {
  private readonly api = inject(InternalChatV1Api);
  private readonly auth = inject(AuthFacade);
  private readonly feedback = inject(Feedback);

  constructor(private readonly store: ChatStore) {}

  readonly socketHandlers: ChatSocketHandlers = {
    InternalChatReadInformationUpdated: ({ orgId, ...information }) => {
      if (this.isOfThisOrg(orgId)) {
        const chatType = this.store.chat(information.internalChatId)?.type;
        this.put([toReadInformation(information, chatType)]);
      }
    },
    InternalChatReadInformationsBulkUpdated: ({ orgId, readInformations }) => {
      if (this.isOfThisOrg(orgId)) {
        this.put(readInformations.map((information) => toReadInformation(information, information.chatType)));
      }
    },
  };

  /** The chat's count as the service has it now. */
  readonly getChannelUnreadCount = async (chatId: string): Promise<void> => {
    const chat = this.store.chat(chatId);
    if (!chat) {
      return;
    }
    const belongs = this.store.generation.ofCommand();
    const held = () => this.store.state.unreads().entityMap.get(chatId);
    const before = held();
    try {
      const information = await this.api.getChannelReadInformations(chatId);
      // What came through the socket meanwhile is newer.
      if (belongs() && held() === before) {
        this.put([{ ...toReadInformation(information, chat.type), id: chatId }]);
      }
    } catch (error) {
      this.feedback.showError('There was an error getting channel unread count.', error);
      throw error;
    }
  };

  /** All counts again; a failure leaves those that are there. */
  async reload(): Promise<void> {
    const belongs = this.store.generation.ofRead();
    const before = this.store.state.unreads();
    const list = await this.api.getReadInformations().catch(() => undefined);
    if (list && belongs()) {
      this.replaceAll(list, before);
    }
  }

  /** What has changed since `before` came through the socket, and is newer than the list. */
  replaceAll(list: readonly ReadInformationResponse[], before: CollectionState<ReadInformation>): void {
    patchState(this.store.state, ({ unreads }) => {
      const typeOf = (chatId: string) => this.store.chat(chatId)?.type;
      // It may have come before its chat.
      const newer = unreads.entities
        .filter((one) => before.entityMap.get(one.id) !== one)
        .map((one) => countedFor(typeOf(one.id), one));
      const received = list.map((one) => toReadInformation(one, typeOf(one.internalChatId)));
      // Of equal ids the first one stays.
      return { unreads: withEntities(unreads, [...newer, ...received]) };
    });
  }

  readonly getExternalUnreads = (): Promise<void> =>
    EntityStateHelper.replaceEntities(this.api.getAllExternalUnreads(), this.store.state, 'externalUnreads');

  /** One after the other: in a busy org an older count could arrive last, and stay. */
  private readonly externalRefreshes = new RefreshQueue(async (orgId) => {
    const request = this.api.getExternalUnreads(orgId);
    // The next event of that org, or the next visit, makes up for a failure.
    await EntityStateHelper.loadEntity(request, this.store.state, 'externalUnreads').catch(() => undefined);
  });
  readonly getExternalOrgUnreads = (orgId: string): void => void this.externalRefreshes.run(orgId);

  readonly removeExternalUnreads = (orgId: string): void =>
    patchState(this.store.state, ({ externalUnreads }) => ({
      externalUnreads: withoutIds(externalUnreads, [orgId]),
    }));

  put(information: readonly ReadInformation[]): void {
    patchState(this.store.state, ({ unreads }) => ({ unreads: withMerged(unreads, information) }));
  }

  /** With their threads. Nobody can read there any more, so nothing there is unread. */
  forgetChats(chatIds: readonly string[]): void {
    patchState(this.store.state, ({ unreads }) => {
      const gone = unreads.entities.filter(
        ({ id, parentChannelId }) => chatIds.includes(id) || chatIds.includes(parentChannelId ?? ''),
      );
      return {
        unreads: withoutIds(
          unreads,
          gone.map(({ id }) => id),
        ),
      };
    });
  }

  private isOfThisOrg(orgId: string): boolean {
    const isThis = orgId === this.auth.currentOrgId();
    if (!isThis) {
      this.getExternalOrgUnreads(orgId);
    }
    return isThis;
  }
}
