import { inject } from '@angular/core';

import { MessagesApi } from '@client/core/api/chat/messages-api';
import { withEntities, withMerged, withReplaced, withoutIds } from '@client/core/facade/collection-state';
import { Loader } from '@client/core/facade/loader';

import { ChannelState } from '../channel-state';
import { ChatStore } from '../chat-store';
import { ChatLoader } from '../chats/chat-loader';
import { ShownMessage } from '../shown-records';
import { withFields } from '../with-fields';
import { PAGE_SIZE } from './history/message-cache';
import { withPin } from './pin-list';

type Pins = ChannelState['pinnedMessages'];
type Pin = Pick<ShownMessage, 'pinnedByUserId' | 'pinnedDateTime'>;
type PageKey = `${string} ${number}`;

const keyOf = (chatId: string, page: number): PageKey => `${chatId} ${page}`;

function pageOf(key: PageKey): { readonly chatId: string; readonly page: number } {
  const [chatId = '', page] = key.split(' ');
  return { chatId, page: Number(page) };
}

/** What is pinned in a chat and in its threads, the latest pin first. */
export class PinnedMessages {
  private readonly api = inject(MessagesApi);
  private readonly pages: Loader<PageKey>;
  /** Ids of pinned messages that are still being loaded. */
  private readonly arriving = new Set<string>();

  constructor(
    private readonly store: ChatStore,
    private readonly chats: ChatLoader,
  ) {
    this.pages = store.loader({
      read: ([key]) => this.read(key as PageKey),
      held: (key) => this.pins(pageOf(key).chatId).pagesRetrieved >= pageOf(key).page || undefined,
      write: (messages, [key]) => this.write(key as PageKey, messages),
      mostKeys: 1,
    });
  }

  readonly isLoading = (chatId: string): boolean =>
    this.pages.loadingKeys().some((key) => pageOf(key).chatId === chatId);

  /** Whether the next page couldn't be loaded. */
  readonly hasFailed = (chatId: string): boolean =>
    this.pages.status(keyOf(chatId, this.pins(chatId).pagesRetrieved + 1)) === 'failed';

  /** Pages count from 1. */
  readonly loadPinnedMessagesForChannel = async (chatId: string, page = 1): Promise<void> => {
    if (this.store.chat(chatId) && !this.pins(chatId).allPagesLoaded) {
      await this.pages.load(keyOf(chatId, page));
    }
  };

  /** Keeps the pins on screen, but reads them again at the next visit. */
  distrust(chatId: string): void {
    this.patch(chatId, (pins) => withFields(pins, { pagesRetrieved: 0, allPagesLoaded: false }));
  }

  change(chatId: string, messageId: string, change: (message: ShownMessage) => ShownMessage): void {
    const ownerId = this.ownerId(chatId);
    this.changed(ownerId);
    this.patch(ownerId, (pins) => withReplaced(pins, messageId, change));
  }

  /** Adds a message to the pins if somebody has opened their list. */
  async add(chatId: string, messageId: string, pin: Pin): Promise<void> {
    const ownerId = this.ownerId(chatId);
    this.changed(ownerId);
    if (this.pins(ownerId).pagesRetrieved === 0) {
      return;
    }
    const belongs = this.store.generation.ofCommand();
    this.arriving.add(messageId);
    const message =
      this.store.message(chatId, messageId) ??
      (await this.api.getInternalChatMessage(this.store.chat(chatId) ?? { id: chatId }, messageId));
    if (this.arriving.delete(messageId) && belongs()) {
      this.patch(ownerId, (pins) => withPin(pins, { ...message, ...pin, vm: {} }));
    }
  }

  remove(chatId: string, messageId: string): void {
    const ownerId = this.ownerId(chatId);
    this.changed(ownerId);
    this.arriving.delete(messageId);
    this.patch(ownerId, (pins) => withoutIds(pins, [messageId]));
  }

  /** Pins of a thread's messages are listed with the thread's parent. */
  private ownerId(chatId: string): string {
    return this.store.parentIdOf(chatId) ?? chatId;
  }

  private changed(ownerId: string): void {
    this.pages.changed(...this.pages.loadingKeys().filter((key) => pageOf(key).chatId === ownerId));
  }

  private read(key: PageKey): Promise<ShownMessage[]> {
    const { chatId, page } = pageOf(key);
    const chat = this.store.chat(chatId) ?? { id: chatId };
    // When pins were removed since the last page, the others have moved up.
    const skipped = Math.min((page - 1) * PAGE_SIZE, this.pins(chatId).entities.length);
    return this.api.getPinnedMessages(chat, skipped, PAGE_SIZE);
  }

  private write(key: PageKey, messages: readonly ShownMessage[]): void {
    const { chatId, page } = pageOf(key);
    const received = messages.map((message) => ({ ...message, vm: {} }));
    this.patch(chatId, (pins) => ({
      ...(page === 1 ? withEntities(pins, received) : withMerged(pins, received)),
      pagesRetrieved: Math.max(pins.pagesRetrieved, page),
      allPagesLoaded: messages.length < PAGE_SIZE,
    }));
    // Pins in threads belong to chats that the list may not have brought.
    new Set(messages.map((message) => message.chatId)).forEach((id) => void this.chats.loadChannel(id));
  }

  private pins(chatId: string): Pins {
    return this.store.channelState(chatId)().pinnedMessages;
  }

  private patch(chatId: string, change: (pins: Pins) => Pins): void {
    this.store.patchChannelState(chatId, ({ pinnedMessages }) => ({
      pinnedMessages: change(pinnedMessages),
    }));
  }
}
