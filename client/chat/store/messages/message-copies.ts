import { patchState } from '@ngrx/signals';

import {
  CollectionState,
  withEntities,
  withReplaced,
  withoutIds,
} from '@client/core/facade/collection-state';
import { MessageBlockType } from '@client/core/records/chat-enums';
import { ChatMessage, ChatThreadSummary } from '@client/core/records/chat-records';

import { ChatStore } from '../chat-store';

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
  constructor(private readonly store: ChatStore) {}

  /** Pins of a thread's messages are listed with the thread's parent. */
  pinOwnerId(chatId: string): string {
    return this.store.chat(chatId)?.parentChannelId ?? chatId;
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
    this.changeThreadSummary(chatId, (summary) =>
      summary.lastMessage?.id === messageId
        ? { ...summary, lastMessage: this.store.channelState(chatId)().messages.entities.at(-1) }
        : summary,
    );
    this.changePins(chatId, (pins) => withoutIds(pins, [messageId]));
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

  addPin(chatId: string, message: ChatMessage): void {
    this.changePins(chatId, (pins) =>
      withEntities(pins, [message, ...pins.entities.filter(({ id }) => id !== message.id)]),
    );
  }

  removePin(chatId: string, messageId: string): void {
    this.changePins(chatId, (pins) => withoutIds(pins, [messageId]));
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
    const parentId = this.store.chat(threadId)?.parentChannelId;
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
