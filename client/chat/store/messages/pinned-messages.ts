import { inject } from '@angular/core';

import { InternalChatV2Api } from '@client/core/api/chat/internal-chat-v2-api';
import { withEntities, withMerged } from '@client/core/facade/collection-state';
import { ChatMessage, InternalChat } from '@client/core/records/chat-records';

import { ChannelState } from '../channel-state';
import { ChatStore } from '../chat-store';
import { ChatLoader } from '../chats/chat-loader';
import { withFields } from '../with-fields';
import { PAGE_SIZE } from './message-cache';
import { MessageCopies } from './message-copies';

type Pins = ChannelState['pinnedMessages'];

/** Loads what is pinned in a chat and in its threads, the latest pin first. */
export class PinnedMessages {
  private readonly api = inject(InternalChatV2Api);

  constructor(
    private readonly store: ChatStore,
    private readonly copies: MessageCopies,
    private readonly chats: ChatLoader,
  ) {}

  /** Pages count from 1. One that failed can be asked for again. */
  readonly loadPinnedMessagesForChannel = async (chatId: string, page = 1): Promise<void> => {
    const chat = this.store.chat(chatId);
    const pins = this.store.channelState(chatId)().pinnedMessages;
    if (!chat || pins.allPagesLoaded || page <= pins.pagesRetrieved || pins.pendingPages.includes(page)) {
      return;
    }
    const belongs = this.store.generation.ofCommand();
    const isNew = ({ id }: ChatMessage) => !pins.entityMap.has(id);
    this.patch(chatId, ({ pendingPages }) => ({
      isLoading: true,
      hasError: false,
      pendingPages: [...pendingPages, page],
    }));
    try {
      const messages = (await this.fetch(chat, page)).map((message) => ({ ...message, vm: {} }));
      if (belongs()) {
        this.patch(chatId, (held) => ({
          // What was pinned since the first page was asked for isn't in it.
          ...(page === 1
            ? withEntities(held, [...held.entities.filter(isNew), ...messages])
            : withMerged(held, messages)),
          pagesRetrieved: Math.max(held.pagesRetrieved, page),
          allPagesLoaded: messages.length < PAGE_SIZE,
        }));
        // Those of threads name a chat that the list didn't bring.
        new Set(messages.map((message) => message.chatId)).forEach((id) => void this.chats.loadChannel(id));
      }
    } catch {
      this.patch(chatId, () => ({ hasError: true }));
    } finally {
      this.patch(chatId, ({ pendingPages }) => ({
        isLoading: false,
        pendingPages: pendingPages.filter((pending) => pending !== page),
      }));
    }
  };

  /** The pins stay, and the next visit reads them again. */
  distrust(chatId: string): void {
    this.patch(chatId, () => ({ pagesRetrieved: 0, allPagesLoaded: false }));
  }

  /** Asked again when a pin went meanwhile. */
  private async fetch(chat: InternalChat, page: number): Promise<ChatMessage[]> {
    const { removedPins } = this.copies;
    const messages = await this.api.getPinnedMessages(chat, (page - 1) * PAGE_SIZE, PAGE_SIZE);
    return removedPins === this.copies.removedPins ? messages : this.fetch(chat, page);
  }

  private patch(chatId: string, change: (pins: Pins) => Partial<Pins>): void {
    this.store.patchChannel(chatId, ({ pinnedMessages }) => ({
      pinnedMessages: withFields(pinnedMessages, change(pinnedMessages)),
    }));
  }
}
