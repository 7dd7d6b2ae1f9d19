import { patchState } from '@ngrx/signals';

import { withReplaced } from '@client/core/facade/collection-state';
import { MessageBlockType } from '@common/protocol/chat-enums';
import { ChatThreadSummary } from '@common/protocol/chat-records';

import { ChatStore } from '../chat-store';
import { ShownMessage } from '../shown-records';
import { PinnedMessages } from './pinned-messages';
import { ThreadSummaries } from './thread-summaries';

type Change = (message: ShownMessage) => ShownMessage;

/** The message that shows in the place of a deleted one where others refer to it. */
export function deletedPlaceholder(id: string, chatId: string): ShownMessage {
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
 * A message may be held in up to four places: in its chat, as the target of replies, as the latest of its
 * thread, and among the pins. Changes go to all that hold it.
 */
export class MessageCopies {
  constructor(
    private readonly store: ChatStore,
    private readonly threads: ThreadSummaries,
    private readonly pins: PinnedMessages,
  ) {}

  change(chatId: string, messageId: string, change: Change): void {
    this.store.applyToMessages(chatId, { type: 'changed', messageId, change });
    this.changeReference(messageId, change);
    this.changeThreadSummary(chatId, (summary) =>
      summary.lastMessage?.id === messageId
        ? { ...summary, lastMessage: change(summary.lastMessage) }
        : summary,
    );
    this.pins.change(chatId, messageId, change);
  }

  remove(chatId: string, messageId: string): void {
    this.store.applyToMessages(chatId, { type: 'deleted', messageId });
    this.changeReference(messageId, () => deletedPlaceholder(messageId, chatId));
    this.forgetLatestOfThread(chatId, messageId);
    this.pins.remove(chatId, messageId);
  }

  /** A new message of a thread becomes its latest, unless it is an older one that comes late. */
  setThreadLatestMessage(message: ShownMessage): void {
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
      void this.threads.loadThreadsForChannel(parentId);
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
      this.store.patchChannelState(parentId, ({ threadSummaries }) => ({
        threadSummaries: withReplaced(threadSummaries, threadId, change),
      }));
    }
  }
}
