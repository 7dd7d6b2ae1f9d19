import { Signal, inject, untracked } from '@angular/core';

import { ChatsApi } from '@client/core/api/chat/chats-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { CollectionState, withoutIds } from '@client/core/facade/collection-state';
import { Loader } from '@client/core/facade/loader';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { ChatTypes } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

import { ChatStore } from '../chat-store';
import { isBrowsed, isLiveMember } from '../members/members';
import { ThreadSummaries } from '../messages/thread-summaries';
import { withReloadedList } from '../navigation/list-reload';
import { UnreadCounts } from '../reading/unread-counts';
import { withReceivedChats, withUntoldFields } from './chat-rules';

interface Found {
  /** Missing when the chat is gone. */
  readonly chat?: InternalChat;
  readonly isOwn: boolean;
}

/** Fetches chats that the list didn't bring: from a link, an event, a search result, or to browse them. */
export class ChatLoader {
  private readonly api = inject(ChatsApi);
  private readonly auth = inject(AuthFacade);
  private readonly chats: Loader<string>;
  /** All public channels of the org, for browsing. */
  readonly publicChannels: Loader<''>;

  constructor(
    private readonly store: ChatStore,
    private readonly unreads: UnreadCounts,
    private readonly threads: ThreadSummaries,
  ) {
    this.chats = store.loader({
      read: ([chatId = '']) => this.find(chatId),
      held: (chatId) => store.chat(chatId),
      write: (found, [chatId = '']) => this.write(chatId, found),
      mostKeys: 1,
    });
    this.publicChannels = store.loader({
      read: async () => ({
        before: store.state.channels(),
        channels: await this.api.getPublicChannels(true),
      }),
      write: ({ before, channels }) => this.writePublic(channels, before),
    });
    store.missed.subscribe((chatId) => {
      this.chats.changed(chatId);
      this.publicChannels.changed();
    });
  }

  get pendingIds(): Signal<readonly string[]> {
    return this.chats.loadingKeys;
  }

  /**
   * Resolves once the chat is in the store or can't be loaded for now. A chat that is gone raises
   * `ChannelArchived`; after a failure of the service it is loaded later.
   */
  readonly loadChannel = (chatId: string): Promise<void> => {
    // After an outage the list brings its chats anew. Threads and the like, which it doesn't hold, are read again here.
    const isOutdated = untracked(() => this.chats.status(chatId)) === 'there' && !this.chats.isThere(chatId);
    return this.store.chat(chatId) && !isOutdated ? Promise.resolve() : this.chats.load(chatId);
  };

  /** Reads a chat again that is known, or on its way. */
  readonly refreshChannel = async (chatId: string): Promise<void> => {
    if (this.store.chat(chatId)) {
      await this.chats.refresh(chatId);
    } else {
      this.store.missed.next(chatId);
    }
  };

  /**
   * Replaces the channels that the person only looks at by the newest list. Those that it no longer names have gone
   * while no event could tell.
   */
  private writePublic(channels: readonly InternalChat[], before: CollectionState<InternalChat>): void {
    const userId = this.auth.currentUserId();
    const held = this.store.state.channels().entities.filter((chat) => isBrowsed(chat, userId));
    const reload = { before, listedIds: new Set(held.map(({ id }) => id)), userId: undefined };
    this.store.updateChats((chats) => {
      const received = channels.map((chat) => withUntoldFields(chat, chats.entityMap.get(chat.id)));
      return withReloadedList(chats, received, reload);
    });
    held
      .filter(({ id }) => !this.store.chat(id))
      .forEach(({ id, name }) =>
        this.store.raise('ChannelArchived', { channelId: id, name, wasBrowsed: true }),
      );
  }

  private write(chatId: string, { chat, isOwn }: Found): void {
    const held = this.store.chat(chatId);
    if (held && chat) {
      this.store.patchChat(chatId, () => withUntoldFields(chat, held));
    } else if (chat) {
      this.store.updateChats((chats) => withReceivedChats(chats, [chat]));
      if (isOwn) {
        void this.loadSurroundings(chat);
      }
    } else if (!isLiveMember(held?.memberships, this.auth.currentUserId())) {
      // Members learn in other ways that a chat is gone. Somebody who only looks at a channel may have missed it.
      this.store.updateChats((chats) => withoutIds(chats, [chatId]));
      this.store.raise('ChannelArchived', {
        channelId: chatId,
        name: held?.name,
        wasBrowsed: isBrowsed(held, this.auth.currentUserId()),
      });
    }
  }

  /** Loads what belongs to the chat. It can be used without that. */
  private async loadSurroundings({ id, type, parentChannelId }: InternalChat): Promise<void> {
    // What is unread in a hidden conversation doesn't count.
    if (!this.store.isHidden(parentChannelId ?? id)) {
      await this.unreads.getChannelUnreadCount(id);
    }
    if (type === ChatTypes.Thread && parentChannelId) {
      await this.threads.ensureThreadSummary(parentChannelId, id);
    }
  }

  private async find(chatId: string): Promise<Found> {
    const own = await this.ask(this.api.getMyChannel(chatId));
    return own
      ? { chat: own, isOwn: true }
      : { chat: await this.ask(this.api.getPublicChannel(chatId, true)), isOwn: false };
  }

  /** Gives nothing only if the service clearly says that the chat is gone; other failures are thrown. */
  private async ask(request: Promise<InternalChat | undefined | null>): Promise<InternalChat | undefined> {
    try {
      return (await request) ?? undefined;
    } catch (error) {
      if (isHttpErrorResponse(error) && [403, 404].includes(error.status)) {
        return undefined;
      }
      throw error;
    }
  }
}
