import { ChatMessage, MessageReaction } from '@client/core/records/chat-records';

import { MessageWindow, withChanged, withPosted, withoutMessage } from './message-window';

/** What can happen to the messages of a chat, from the socket or by an own command. */
export type MessageEvent =
  | { readonly type: 'posted'; readonly message: ChatMessage }
  | { readonly type: 'deleted'; readonly messageId: string }
  | {
      readonly type: 'changed';
      readonly messageId: string;
      readonly change: (message: ChatMessage) => ChatMessage;
    };

export function applyMessageEvent(window: MessageWindow, event: MessageEvent): MessageWindow {
  switch (event.type) {
    case 'posted':
      return withPosted(window, event.message);
    case 'deleted':
      return withoutMessage(window, event.messageId);
    case 'changed':
      return withChanged(window, event.messageId, event.change);
  }
}

export interface MessageEdit {
  readonly body?: ChatMessage['body'];
  readonly childThreadId?: string | null;
}

export function edited({ body = [], childThreadId }: MessageEdit, editedDateTime: string) {
  return (message: ChatMessage): ChatMessage => ({ ...message, body, childThreadId, editedDateTime });
}

export interface ReactionChange {
  readonly emoji: string;
  readonly userId: string;
  readonly emojiGroupTimestamp?: string;
}

/** Variants of one emoji are reactions of their own. */
export function withReaction({ emoji, userId, emojiGroupTimestamp }: ReactionChange) {
  return (message: ChatMessage): ChatMessage => {
    const reactions = message.reactions ?? [];
    const held = reactions.find((reaction) => reaction.emoji === emoji);
    if (held?.userIds.includes(userId)) {
      return message;
    }
    const changed: MessageReaction = held
      ? { ...held, userIds: [...held.userIds, userId] }
      : { emoji, userIds: [userId], emojiGroupTimestamp };
    return {
      ...message,
      reactions: held
        ? reactions.map((reaction) => (reaction === held ? changed : reaction))
        : [...reactions, changed],
    };
  };
}

export function withoutReaction({ emoji, userId }: ReactionChange) {
  return (message: ChatMessage): ChatMessage => {
    const reactions = message.reactions ?? [];
    if (!reactions.some((reaction) => reaction.emoji === emoji && reaction.userIds.includes(userId))) {
      return message;
    }
    return {
      ...message,
      reactions: reactions
        .map((reaction) =>
          reaction.emoji === emoji
            ? { ...reaction, userIds: reaction.userIds.filter((id) => id !== userId) }
            : reaction,
        )
        .filter(({ userIds }) => userIds.length > 0),
    };
  };
}
