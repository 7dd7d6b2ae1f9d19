import { ChatReference } from '@client/core/api/chat/chat-paths';
import { ChannelFileItem } from '@common/protocol/channel-file-records';
import { ChatTypes, FileUploadStatus } from '@common/protocol/chat-enums';
import { ChatFile, ChatMessage, MessageAttachment } from '@common/protocol/chat-records';

type Items = readonly ChannelFileItem[];

export const attachmentIdOf = ({ libraryFileId, chatFile }: ChannelFileItem): string =>
  libraryFileId ?? chatFile?.id ?? '';

/** Identifies an item in its list. The message is part of the key of a linked copy, since many messages can link one file. */
export const itemKeyOf = (item: ChannelFileItem): string =>
  item.libraryFileId ? `${item.messageId}:${item.libraryFileId}` : attachmentIdOf(item);

/** The chat that holds the item's message: the conversation of the list, or one of its threads. */
export const chatOf = (conversation: ChatReference, { threadId }: ChannelFileItem): ChatReference =>
  threadId
    ? {
        id: threadId,
        parentChannelId: conversation.id,
        spaceId: conversation.spaceId,
        type: ChatTypes.Thread,
      }
    : { id: conversation.id, spaceId: conversation.spaceId, type: conversation.type };

/** Makes the list items of a message that has just been posted. */
export function itemsOf(
  message: ChatMessage,
  thread?: Pick<ChannelFileItem, 'threadId' | 'threadParentMessageId'>,
): Items {
  const announced = (message.announcements ?? []).flatMap(({ attachments = [] }) =>
    attachments.map((attachment) => ({ ...attachment, isAnnouncementFile: true })),
  );
  return [...(message.attachments ?? []), ...announced]
    .filter(({ uploadStatus }) => uploadStatus !== FileUploadStatus.InError)
    .toSorted((a, b) => (a.displayOrder ?? 0) - (b.displayOrder ?? 0))
    .map((attachment) => ({
      chatFile: attachment.libraryFileId ? null : chatFileOf(attachment),
      libraryFileId: attachment.libraryFileId ?? null,
      libraryFile: attachment.libraryFile ?? null,
      messageId: message.id,
      threadId: thread?.threadId ?? null,
      threadParentMessageId: thread?.threadParentMessageId ?? null,
      sentByUserId: message.userId ?? attachment.uploadedById ?? '',
      sentDateTime: message.createdDateTime,
      isMessagePinned: Boolean(message.pinnedByUserId),
    }));
}

function chatFileOf({
  chatFileId: id,
  displayOrder: _order,
  libraryFileId: _linked,
  libraryFile: _file,
  ...file
}: MessageAttachment): ChatFile {
  return { id, ...file };
}

const without = (items: Items, known: Items): Items => {
  const keys = new Set(known.map(itemKeyOf));
  return items.filter((item) => !keys.has(itemKeyOf(item)));
};

/** Adds new items at the top, without those that the list has already. */
export const withPosted =
  (posted: Items) =>
  (items: Items): Items => {
    const news = without(posted, items);
    return news.length ? [...news, ...items] : items;
  };

export const withPage = (items: Items, page: Items): Items => [...items, ...without(page, items)];

// The functions below return a change of a list. It gives back the same list if there is nothing to change.
const filtered =
  (isGone: (item: ChannelFileItem) => boolean) =>
  (items: Items): Items =>
    items.some(isGone) ? items.filter((item) => !isGone(item)) : items;

const changed =
  (isMeant: (item: ChannelFileItem) => boolean, change: (item: ChannelFileItem) => ChannelFileItem) =>
  (items: Items): Items =>
    items.some(isMeant) ? items.map((item) => (isMeant(item) ? change(item) : item)) : items;

/** Removes an attachment from one message, or from every message if none is named. */
export const withoutAttachment = (attachmentId: string, messageId?: string) =>
  filtered(
    (item) =>
      (!messageId || item.messageId === messageId) &&
      (attachmentIdOf(item) === attachmentId || item.chatFile?.id === attachmentId),
  );

export const withoutMessage = (messageId: string) => filtered((item) => item.messageId === messageId);

export const withPin = (messageId: string, isMessagePinned: boolean) =>
  changed(
    (item) => item.messageId === messageId && item.isMessagePinned !== isMessagePinned,
    (item) => ({ ...item, isMessagePinned }),
  );

/** Adds what the service has found out about a file. */
export const withReport = (fileId: string, report: Partial<ChatFile>) =>
  changed(
    ({ chatFile }) => chatFile?.id === fileId,
    (item) => ({ ...item, chatFile: item.chatFile && { ...item.chatFile, ...report } }),
  );

/** Turns a file into a linked copy, after it has been moved to the library. */
export const withLink = (messageId: string, fileId: string, libraryFileId: string) =>
  changed(
    (item) => item.messageId === messageId && !item.libraryFileId && item.chatFile?.id === fileId,
    (item) => ({ ...item, chatFile: null, libraryFileId, libraryFile: null }),
  );
