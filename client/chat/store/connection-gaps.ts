import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { LoggerService } from '@client/core/logging/logger.service';

import { ChatStore } from './chat-store';
import { ChatLoader } from './chats/chat-loader';
import { isBrowsed, membershipOf } from './members/members';
import { MessageLoader } from './messages/history/message-loader';
import { PinnedMessages } from './messages/pinned-messages';
import { ReferenceMessages } from './messages/reference-messages';
import { ThreadSummaries } from './messages/thread-summaries';
import { LeftNavigation } from './navigation/left-navigation';
import { OpenConversations } from './open-conversations';

/** Caches are emptied in portions, so that the page stays responsive. */
const CACHES_PER_TURN = 50;

/** Makes up for events that were missed while there was no live connection. */
export class ConnectionGaps {
  private readonly logger = inject(LoggerService);
  private readonly userId = inject(AuthFacade).currentUserId;

  constructor(
    private readonly store: ChatStore,
    private readonly views: OpenConversations,
    private readonly messages: MessageLoader,
    private readonly threads: ThreadSummaries,
    private readonly pins: PinnedMessages,
    private readonly references: ReferenceMessages,
    private readonly leftNavigation: LeftNavigation,
    private readonly chats: ChatLoader,
  ) {}

  /** Reads again what a view shows. Whoever only looks at a channel may not read what is said there. */
  readonly refreshConversation = async (chatId: string): Promise<void> => {
    if (!membershipOf(this.store.chat(chatId)?.memberships, this.userId())) {
      return;
    }
    const hasPins = this.store.channelState(chatId)().pinnedMessages.pagesRetrieved > 0;
    this.pins.distrust(chatId);
    const messages = this.messages.refreshChannel(chatId, () => this.views.readingMessageId(chatId));
    await Promise.all([
      messages.then(() => this.references.catchUp(chatId)),
      this.threads.loadThreadsForChannel(chatId),
      hasPins && this.pins.loadPinnedMessagesForChannel(chatId),
    ]);
  };

  /** Reads again what was read before the first live connection, since events about it may have been missed. */
  catchUpWithFirstConnection(): void {
    void this.leftNavigation.catchUp();
    // The lists bring neither threads nor channels that the person only looks at.
    const isUnlisted = (chatId: string) => {
      const chat = this.store.chat(chatId);
      return Boolean(chat?.parentChannelId) || isBrowsed(chat, this.userId());
    };
    [...this.views.chatIds].filter(isUnlisted).forEach((chatId) => void this.chats.refreshChannel(chatId));
    const hasPages = (chatId: string) => {
      const { loadedSomeMessages, pagesInFlight } = this.store.channelState(chatId)();
      return loadedSomeMessages || pagesInFlight > 0;
    };
    if (this.store.knownChatIds.some(hasPages)) {
      this.store.raise('ReloadCurrentChannelMessages', undefined);
    }
  }

  /** Drops all cached messages but those on screen, which are read again. */
  async removeAllMessageCaches(): Promise<void> {
    this.logger.debug('[HalvioFacade] Removing all message caches');
    const chatIds = this.store.knownChatIds;
    for (let index = 0; index < chatIds.length; index += CACHES_PER_TURN) {
      const shown = this.views.chatIds;
      chatIds
        .slice(index, index + CACHES_PER_TURN)
        .filter((chatId) => !shown.has(chatId))
        .forEach((chatId) => {
          this.store.purgeMessages(chatId);
          this.pins.distrust(chatId);
        });
      await new Promise((resolve) => setTimeout(resolve));
    }
    this.store.raise('ReloadCurrentChannelMessages', undefined);
  }
}
