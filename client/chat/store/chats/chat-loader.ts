import { Signal, inject } from '@angular/core';

import { ChatsApi } from '@client/core/api/chat/chats-api';
import { Loader } from '@client/core/facade/loader';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { ChatTypes } from '@client/core/records/chat-enums';
import { InternalChat } from '@client/core/records/chat-records';

import { ChatStore } from '../chat-store';
import { ThreadSummaries } from '../messages/thread-summaries';
import { UnreadCounts } from '../reading/unread-counts';
import { withReceivedChats, withUntoldFields } from './chat-list';

interface Found {
  /** Missing when the chat is gone. */
  readonly chat?: InternalChat;
  readonly isOwn: boolean;
}

/** Fetches chats that the list didn't bring: from a link, an event, a search result, or to browse them. */
export class ChatLoader {
  private readonly api = inject(ChatsApi);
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
    store.missed.subscribe((chatId) => this.chats.changed(chatId));
    this.publicChannels = store.loader({
      read: () => this.api.getPublicChannels(true),
      write: (channels) => store.updateChats((chats) => withReceivedChats(chats, channels)),
    });
  }

  get pendingIds(): Signal<readonly string[]> {
    return this.chats.loadingKeys;
  }

  /**
   * Resolves once the chat is in the store or can't be loaded for now. A chat that is gone raises
   * `ChannelArchived`; after a failure of the service it is loaded later.
   */
  readonly loadChannel = (chatId: string): Promise<void> =>
    this.store.chat(chatId) ? Promise.resolve() : this.chats.load(chatId);

  /** Reads a known chat again. */
  readonly refreshChannel = (chatId: string): Promise<void> =>
    this.store.chat(chatId) ? this.chats.refresh(chatId) : Promise.resolve();

  private write(chatId: string, { chat, isOwn }: Found): void {
    if (this.store.chat(chatId)) {
      // The person is a member, so events tell when the chat is archived: a missing answer doesn't remove it.
      this.store.patchChat(chatId, (held) => (chat ? withUntoldFields(chat, held) : held));
    } else if (chat) {
      this.store.updateChats((chats) => withReceivedChats(chats, [chat]));
      if (isOwn) {
        void this.loadSurroundings(chat);
      }
    } else {
      this.store.raise('ChannelArchived', { channelId: chatId });
    }
  }

  /** Loads what belongs to the chat. It can be used without that. */
  private async loadSurroundings({ id, type, parentChannelId }: InternalChat): Promise<void> {
    await this.unreads.getChannelUnreadCount(id);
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
