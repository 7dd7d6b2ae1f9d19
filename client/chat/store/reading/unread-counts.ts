import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { ReadingApi } from '@client/core/api/chat/reading-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import {
  CollectionState,
  withEach,
  withEntities,
  withMerged,
  withoutIds,
} from '@client/core/facade/collection-state';
import { Loader } from '@client/core/facade/loader';
import { ServerEventHandlers } from '@client/core/socket/server-events';
import { ChatTypes } from '@common/protocol/chat-enums';
import { ReadInformationResponse } from '@common/protocol/chat-records';

import { ChatStore } from '../chat-store';
import { OpenConversations } from '../open-conversations';
import { ReadInformation, toReadInformation } from './read-information';

/** How long it may take until the service knows that somebody has read what came before their eyes. */
const READING_MS = 1000;
/** Whoever has read a chat in this time may go on with it in another window. */
const LATELY_MS = 600_000;

/** Keeps what is unread: by chat in this org, as totals for the person's other orgs. */
export class UnreadCounts {
  private readonly api = inject(ReadingApi);
  private readonly auth = inject(AuthFacade);
  readonly all: Loader<''>;
  private readonly single: Loader<string>;
  private readonly external: Loader<''>;
  private readonly externalOrgs: Loader<string>;
  /** The last news of chats that the person may be reading, by the chat's id and read mark. */
  private readonly beingRead = new Map<string, ReadInformation>();

  constructor(
    private readonly store: ChatStore,
    private readonly views: OpenConversations,
  ) {
    const { state } = store;
    this.all = store.loader({
      read: async () => ({ before: state.unreads(), list: await this.api.getReadInformations() }),
      write: ({ before, list }) => this.replaceAll(list, before),
      failure: 'There was an error getting unread counts.',
      isShown: () => true,
    });
    this.single = store.loader({
      read: ([chatId = '']) => this.api.getChannelReadInformations(chatId),
      held: (chatId) => state.unreads().entityMap.get(chatId),
      write: (information, [chatId = '']) => {
        // The chat may have been closed meanwhile.
        if (store.chat(chatId)) {
          this.put([this.counted({ ...toReadInformation(information), id: chatId })]);
        }
      },
      failure: 'There was an error getting channel unread count.',
      mostKeys: 1,
    });
    this.external = store.loader({
      read: () => this.api.getAllExternalUnreads(),
      held: () => state.externalUnreads(),
      write: (unreads) =>
        patchState(state, ({ externalUnreads }) => ({
          externalUnreads: withEntities(externalUnreads, unreads),
        })),
    });
    this.externalOrgs = store.loader({
      read: ([orgId = '']) => this.api.getExternalUnreads(orgId),
      write: (unreads) =>
        patchState(state, ({ externalUnreads }) => ({
          externalUnreads: withMerged(externalUnreads, [unreads]),
        })),
      mostKeys: 1,
    });
  }

  readonly socketHandlers: ServerEventHandlers = {
    InternalChatReadInformationUpdated: ({ orgId, ...information }) => {
      if (this.isOfThisOrg(orgId)) {
        this.follow(this.counted(toReadInformation(information)));
      }
    },
    InternalChatReadInformationsBulkUpdated: ({ orgId, readInformations }) => {
      if (this.isOfThisOrg(orgId)) {
        this.put(readInformations.map((information) => this.counted(toReadInformation(information))));
      }
    },
  };

  /** In a chat that is being read, new messages count only if they stay unread: else a number would flash with each. */
  private follow(information: ReadInformation): void {
    const { id, lastReadDateTime } = information;
    const key = `${id} ${lastReadDateTime}`;
    const isUpToDate = () =>
      this.store.state.unreads().entityMap.get(id)?.lastReadDateTime === lastReadDateTime;
    const isBeingRead = this.views.isSeen(id) || Date.now() - Date.parse(lastReadDateTime) < LATELY_MS;
    if (!isUpToDate() || !isBeingRead) {
      this.beingRead.delete(key);
      this.put([information]);
      return;
    }
    if (!this.beingRead.has(key)) {
      setTimeout(() => {
        const last = this.beingRead.get(key);
        this.beingRead.delete(key);
        if (last && isUpToDate()) {
          this.put([last]);
        }
      }, READING_MS);
    }
    this.beingRead.set(key, information);
  }

  /** Reads the chat's count anew from the service. */
  readonly getChannelUnreadCount = (chatId: string): Promise<void> =>
    this.store.chat(chatId) ? this.single.refresh(chatId) : Promise.resolve();

  /**
   * Applies the rules for direct messages again: a count may have come before its chat, whose type wasn't
   * known then.
   */
  recount(): void {
    patchState(this.store.state, ({ unreads }) => ({
      unreads: withEach(unreads, (one) => this.counted(one)),
    }));
  }

  /**
   * Replaces all counts by a list. Those that have changed since `before` came through the socket and are
   * newer.
   */
  private replaceAll(
    list: readonly ReadInformationResponse[],
    before: CollectionState<ReadInformation>,
  ): void {
    patchState(this.store.state, ({ unreads }) => {
      const newer = unreads.entities.filter((one) => before.entityMap.get(one.id) !== one);
      const isGone = (id: string) => before.entityMap.has(id) && !unreads.entityMap.has(id);
      const received = list
        .filter(({ internalChatId }) => !isGone(internalChatId))
        .map((one) => this.counted(toReadInformation(one)));
      // `withEntities` keeps the first record of each id, so the newer ones come first.
      return { unreads: withEntities(unreads, [...newer, ...received]) };
    });
  }

  readonly getExternalUnreads = (): Promise<void> => this.external.load();
  readonly getExternalOrgUnreads = (orgId: string): void => void this.externalOrgs.refresh(orgId);

  readonly removeExternalUnreads = (orgId: string): void =>
    patchState(this.store.state, ({ externalUnreads }) => ({
      externalUnreads: withoutIds(externalUnreads, [orgId]),
    }));

  put(information: readonly ReadInformation[]): void {
    patchState(this.store.state, ({ unreads }) => ({ unreads: withMerged(unreads, information) }));
  }

  /** Drops the counts of chats and their threads that the person can't read any more. */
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

  /**
   * In a direct message and its threads every unread message counts as a mention. The service's `reading/unread.ts` does
   * the same: change both, or the change has no effect.
   */
  private counted(information: ReadInformation): ReadInformation {
    const { id, parentChannelId, unreadMessageCount, unreadMentionCount } = information;
    return this.store.chat(parentChannelId ?? id)?.type === ChatTypes.Direct &&
      unreadMentionCount !== unreadMessageCount
      ? { ...information, unreadMentionCount: unreadMessageCount }
      : information;
  }

  private isOfThisOrg(orgId: string): boolean {
    const isThis = orgId === this.auth.currentOrgId();
    if (!isThis) {
      this.getExternalOrgUnreads(orgId);
    }
    return isThis;
  }
}
