import { Announcement, MessageAttachment, MessageReaction } from '@common/protocol/chat-records';

import { shows, withAnnouncement } from '../announcements/announcement-copies';
import { ShownMessage } from '../shown-records';
import { MessageWindow, withChanged, withPosted, withoutMessage } from './history/message-window';

/** What can happen to the messages of a chat, from the socket or by an own command. */
export type MessageEvent =
  | { readonly type: 'posted'; readonly message: ShownMessage }
  | { readonly type: 'deleted'; readonly messageId: string }
  | {
      readonly type: 'changed';
      readonly messageId: string;
      readonly change: (message: ShownMessage) => ShownMessage;
    }
  /** News about a file, whichever message carries it. */
  | {
      readonly type: 'file-changed';
      readonly chatFileId: string;
      readonly change: (attachment: MessageAttachment) => MessageAttachment;
    }
  /** An announcement has changed, so every message that shows it changes too. */
  | { readonly type: 'announcement-changed'; readonly announcement: Announcement }
  | { readonly type: 'announcement-gone'; readonly announcementId: string };

export function applyMessageEvent(window: MessageWindow, event: MessageEvent): MessageWindow {
  switch (event.type) {
    case 'posted':
      return withPosted(window, event.message);
    case 'deleted':
      return withoutMessage(window, event.messageId);
    case 'changed':
      return withChanged(window, event.messageId, event.change);
    case 'file-changed':
      return withChanged(
        window,
        messageWithFile(window.messages.entities, event.chatFileId)?.id ?? '',
        withAttachment(event.chatFileId, event.change),
      );
    case 'announcement-changed':
      return idsOfMessagesWith(window, event.announcement.id).reduce(
        (changed, id) => withChanged(changed, id, withAnnouncement(event.announcement)),
        window,
      );
    case 'announcement-gone':
      return idsOfMessagesWith(window, event.announcementId).reduce(withoutMessage, window);
  }
}

const idsOfMessagesWith = ({ messages }: MessageWindow, announcementId: string): readonly string[] =>
  messages.entities.filter(shows(announcementId)).map(({ id }) => id);

export function messageWithFile(
  messages: readonly ShownMessage[],
  chatFileId: string,
): ShownMessage | undefined {
  return messages.find(({ attachments }) => attachments?.some((one) => one.chatFileId === chatFileId));
}

/** The fields that an edit can change. Those it doesn't name stay. */
export type MessageEdit = Pick<ShownMessage, 'body'> & Partial<Pick<ShownMessage, 'childThreadId'>>;

export function edited(edit: MessageEdit, editedDateTime: string) {
  return (message: ShownMessage): ShownMessage => ({ ...message, ...edit, editedDateTime });
}

/** Changes or removes a file in whichever message of the chat carries it. */
export function withAttachment(
  chatFileId: string,
  change: (attachment: MessageAttachment) => MessageAttachment,
) {
  return (message: ShownMessage): ShownMessage => {
    const attachments = message.attachments?.map((attachment) =>
      attachment.chatFileId === chatFileId ? change(attachment) : attachment,
    );
    return attachments?.some((attachment, index) => attachment !== message.attachments?.[index])
      ? { ...message, attachments }
      : message;
  };
}

export interface ReactionChange {
  readonly emoji: string;
  readonly userId: string;
  readonly emojiGroupTimestamp?: string;
}

/** Adds a person's reaction. Variants of one emoji, such as skin tones, are separate reactions. */
export function withReaction({ emoji, userId, emojiGroupTimestamp }: ReactionChange) {
  return (message: ShownMessage): ShownMessage => {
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
  return (message: ShownMessage): ShownMessage => {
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
