import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { InternalChatV2Api } from '@client/core/api/chat/internal-chat-v2-api';
import { CollectionState, withReplaced, withoutIds } from '@client/core/facade/collection-state';
import { MessageBlockType } from '@client/core/records/chat-enums';
import { ChatMessage, ChatThreadSummary } from '@client/core/records/chat-records';

import { ChatStore } from '../chat-store';
import { withPin } from './pin-list';
import { ThreadSummaries } from './thread-summaries';

type Pin = Pick<ChatMessage, 'pinnedByUserId' | 'pinnedDateTime'>;
type Change = (message: ChatMessage) => ChatMessage;

/** Stands for a message that no longer exists where others refer to it. */
export function deletedPlaceholder(id: string, chatId: string): ChatMessage {
  return {
    id,
    chatId,
    body: [{ type: MessageBlockType.Text, text: 'Original message has been deleted', isDeleted: true }],
    createdDateTime: new Date().toISOString(),
    attachments: [],
    reactions: [],
    vm: {},
  };
}

/**
 * One message is shown in up to four places: in its chat, as the target of replies, as the latest of
 * its thread, and among the pins. Each of them may hold it while the others don't.
 */
export class MessageCopies {
  /** Pins that went while a page of them was on its way must not come back with it. */
  removedPins = 0;
  private readonly arrivingPins = new Set<string>();

  private readonly api = inject(InternalChatV2Api);

  constructor(
    private readonly store: ChatStore,
    private readonly threads: ThreadSummaries,
  ) {}

  /** Pins of a thread's messages are listed with the thread's parent. */
  pinOwnerId(chatId: string): string {
    return this.store.parentIdOf(chatId) ?? chatId;
  }

  change(chatId: string, messageId: string, change: Change): void {
    this.store.applyToMessages(chatId, { type: 'changed', messageId, change });
    this.changeReference(messageId, change);
    this.changeThreadSummary(chatId, (summary) =>
      summary.lastMessage?.id === messageId
        ? { ...summary, lastMessage: change(summary.lastMessage) }
        : summary,
    );
    this.changePins(chatId, (pins) => withReplaced(pins, messageId, change));
  }

  remove(chatId: string, messageId: string): void {
    this.store.applyToMessages(chatId, { type: 'deleted', messageId });
    this.changeReference(messageId, () => deletedPlaceholder(messageId, chatId));
    this.forgetLatestOfThread(chatId, messageId);
    this.removePin(chatId, messageId);
  }

  /** A new message of a thread becomes its latest, unless it is an older one that comes late. */
  setThreadLatestMessage(message: ChatMessage): void {
    this.changeThreadSummary(message.chatId, (summary) => {
      const { lastMessage, participants = [] } = summary;
      if (lastMessage && lastMessage.createdDateTime >= message.createdDateTime) {
        return summary;
      }
      const isNew = message.userId !== undefined && !participants.includes(message.userId);
      return {
        ...summary,
        lastMessage: message,
        participants: isNew ? [...participants, message.userId] : participants,
      };
    });
  }

  /** Puts a message among the pins, when somebody has looked at them. */
  async listPin(chatId: string, messageId: string, pin: Pin): Promise<void> {
    const owner = this.store.channelState(this.pinOwnerId(chatId));
    if (owner().pinnedMessages.pagesRetrieved === 0 && !owner().pinnedMessages.isLoading) {
      return;
    }
    const belongs = this.store.generation.ofCommand();
    this.arrivingPins.add(messageId);
    const message = this.store.message(chatId, messageId) ?? (await this.fetchMessage(chatId, messageId));
    if (this.arrivingPins.delete(messageId) && belongs()) {
      this.changePins(chatId, (pins) => withPin(pins, { ...message, ...pin, vm: {} }));
    }
  }

  removePin(chatId: string, messageId: string): void {
    this.removedPins++;
    this.arrivingPins.delete(messageId);
    this.changePins(chatId, (pins) => withoutIds(pins, [messageId]));
  }

  private fetchMessage(chatId: string, messageId: string): Promise<ChatMessage> {
    return this.api.getInternalChatMessage(this.store.chat(chatId) ?? { id: chatId }, messageId);
  }

  private forgetLatestOfThread(threadId: string, messageId: string): void {
    const parentId = this.store.parentIdOf(threadId) ?? '';
    const { entityMap } = this.store.channelState(parentId)().threadSummaries;
    if (entityMap.get(threadId)?.lastMessage?.id !== messageId) {
      return;
    }
    const { messages, hasNewerMessagesToLoad } = this.store.channelState(threadId)();
    const lastMessage = hasNewerMessagesToLoad ? undefined : messages.entities.at(-1);
    this.changeThreadSummary(threadId, (summary) => ({ ...summary, lastMessage }));
    if (!lastMessage) {
      // The next reply tells as well.
      this.threads.loadThreadSummary(parentId, threadId).catch(() => undefined);
    }
  }

  private changeReference(messageId: string, change: Change): void {
    patchState(this.store.state, ({ referenceMessages }) => ({
      referenceMessages: withReplaced(referenceMessages, messageId, change),
    }));
  }

  private changeThreadSummary(
    threadId: string,
    change: (summary: ChatThreadSummary) => ChatThreadSummary,
  ): void {
    const parentId = this.store.parentIdOf(threadId);
    if (parentId) {
      this.store.patchChannel(parentId, ({ threadSummaries }) => ({
        threadSummaries: withReplaced(threadSummaries, threadId, change),
      }));
    }
  }

  private changePins(
    chatId: string,
    change: (pins: CollectionState<ChatMessage>) => CollectionState<ChatMessage>,
  ): void {
    this.store.patchChannel(this.pinOwnerId(chatId), ({ pinnedMessages }) => ({
      pinnedMessages: change(pinnedMessages),
    }));
  }
}
