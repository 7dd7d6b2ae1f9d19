/*
 * Keeps the heights of drawn rows under keys built from what shapes a row. getMessageCacheId joins
 * those parts into one string, taking the files from attachmentKey and the announcement or call
 * state from stateOf. MessageHeights then files each height by chat and by that key. A message
 * whose key changes no longer finds its old height, which stays in the map until clear() empties
 * it for every chat.
 */
import { MessageBlockType } from '@common/protocol/chat-enums';
import { MessageAttachment } from '@common/protocol/chat-records';

import { ShownMessage } from '../store/shown-records';

/**
 * A key of everything that a row's height depends on. Rows with different keys may be equally high; rows with
 * the same key always are.
 */
export function getMessageCacheId(
  message: ShownMessage,
  width: number,
  collapsedMessageIds: ReadonlySet<string>,
  gifRating = 'g',
): string {
  const {
    id,
    editedDateTime,
    vm,
    reactions = [],
    childThreadId,
    attachments = [],
    replyToMessageId,
    pinnedByUserId,
  } = message;
  const isCollapsed = collapsedMessageIds.has(id);
  const hasGif = message.body.some(({ type }) => type === MessageBlockType.GiphyMessageBlock);
  // The order is fixed, and null or undefined parts become 'none', while 0 and false stay as they
  // are. The GIF rating joins only for messages with a GIF, so changing it leaves the other keys
  // alone.
  return [
    id,
    editedDateTime,
    width,
    vm?.bundleWithNext,
    vm?.bundleWithPrevious,
    stateOf(message),
    reactions.length,
    childThreadId,
    isCollapsed,
    attachments.map(attachmentKey).join('|'),
    replyToMessageId,
    Boolean(pinnedByUserId),
    ...(hasGif ? [gifRating] : []),
  ]
    .map((part) => part ?? 'none')
    .join('-');
}

function attachmentKey(file: MessageAttachment): string {
  const { chatFileId, uploadStatus, previewStatus, thumbnailHeight, thumbnailWidth, height, width } = file;
  // Only for a file linked to the library does the name count towards the key.
  const linked = file.libraryFileId ? [file.libraryFileId, file.fileName] : [];
  return [
    chatFileId,
    uploadStatus,
    previewStatus,
    thumbnailHeight,
    thumbnailWidth,
    height,
    width,
    ...linked,
  ].join('-');
}

/**
 * An announcement block is looked at before a call. With a body length of 120 and two attachments,
 * its state ends in '-120-2'.
 */
function stateOf({ body, isBotMessage, announcements = [] }: ShownMessage): string {
  const announced = body.find(({ type }) => type === MessageBlockType.AnnouncementMessageBlock);
  if (announced) {
    const shown = announcements.find(({ id }) => id === announced.announcementId);
    return shown
      ? `announcement-${shown.status}-${shown.body.length}-${shown.attachments?.length ?? 0}`
      : 'announcement-not-loaded';
  }
  const isCall = isBotMessage && body.some(({ type }) => type === MessageBlockType.HalvioCallMessageBlock);
  return isCall ? (body[0]?.endedDateTime ? 'call-ended' : 'call-active') : 'default';
}

/** The heights of rows that have been drawn before, so that lists keep their place while they fill. */
export class MessageHeights {
  private readonly heights = new Map<string, Map<string, number>>();

  readonly get = (chatId: string, key: string): number | undefined => this.heights.get(chatId)?.get(key);

  readonly set = (chatId: string, key: string, height: number): void => {
    const ofChat = this.heights.get(chatId) ?? new Map<string, number>();
    this.heights.set(chatId, ofChat.set(key, height));
  };

  clear(): void {
    this.heights.clear();
  }
}
