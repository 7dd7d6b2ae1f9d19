import { randomUUID } from 'node:crypto';

import type { ChatMessage, MessageBlock } from '@common/protocol/chat-records';

import { gifFilm, isGifSide } from '../../../common/gifs/gif-service';
import { introduce } from '../../connections/sight';
import { isLongText, isObject, isText } from '../../core/fields';
import { badRequest } from '../../core/http-error';
import { Work, tellUsers } from '../../core/work';
import {
  announceActivityWithin,
  announceEntries,
  entriesWhere,
  followMessage,
} from '../activity/activity-changes';
import { callNamedBots } from '../apps/bot-mentions';
import { Chat } from '../chats/chat';
import { nextTime } from '../clock';
import { memberIdsOf } from '../members/members';
import { pushMessage } from '../notifications/push';
import { announceUnread, moveReadMark, readersOf } from '../reading/unread';
import { mentionedIn, saveMentions } from './mentions';
import { authorOf, findMessages, hasWritten, insertMessage, lastMessageTime } from './message';

/** A chat with its channel, which is the chat itself unless it is a thread. */
export interface Conversation {
  readonly chat: Chat;
  readonly channel: Chat;
}

export interface NewMessage extends Pick<
  ChatMessage,
  | 'userId'
  | 'body'
  | 'replyToMessageId'
  | 'fileIds'
  | 'attachments'
  | 'isBotMessage'
  | 'integrationId'
  | 'announcements'
> {
  readonly isForced?: boolean;
}

/** Stores a message and tells everybody in the order in which clients expect to hear of it. */
export function postMessage(
  work: Work,
  { chat, channel }: Conversation,
  { isForced = false, ...content }: NewMessage,
): ChatMessage {
  const { context } = work;
  const { db } = context;
  const message: ChatMessage = {
    id: randomUUID(),
    chatId: chat.id,
    ...content,
    createdDateTime: nextTime(lastMessageTime(db, chat.id)),
    reactions: [],
  };
  const authorId = authorOf(message);
  const isNewHere = authorId && !hasWritten(db, chat, authorId);
  insertMessage(db, message);
  const mentioned = mentionedIn(context, chat, message);
  saveMentions(context, message, mentioned);
  if (authorId) {
    moveReadMark(work, chat, authorId, message.createdDateTime);
  }
  const hiddenFrom = db.all<{ user_id: string }>(
    'UPDATE memberships SET is_hidden = 0 WHERE place_id = ? AND is_hidden = 1 RETURNING user_id',
    chat.membersId,
  );
  if (isNewHere) {
    introduce(work, memberIdsOf(context, chat.membersId), [authorId]);
  }

  const readers = readersOf(db, chat.id);
  const others = readers.filter(({ userId }) => userId !== authorId);
  const authors = readers.filter(({ userId }) => userId === authorId);
  announceUnread(work, chat, authors);
  const readerIds = readers.map(({ userId }) => userId);
  tellUsers(work, readerIds, { type: 'MessagePostedV2', orgId: chat.orgId, chatType: chat.type, message });
  announceUnread(work, chat, others);
  pushMessage(work, { chat, channel, message, mentioned, isForced }, others);
  if (hiddenFrom.length > 0) {
    // What was unread before they hid the conversation counts again.
    const userIds = hiddenFrom.map(({ user_id }) => user_id);
    announceActivityWithin(work, channel, userIds);
  }
  followMessage(work, chat, message.id);
  callNamedBots(work, { chat, channel }, message);
  return message;
}

/** Sends the whole changed message, from which clients take edits and new threads. */
export function announceChangedMessage(work: Work, chat: Chat, messageId: string): void {
  const { context } = work;
  tellUsers(work, memberIdsOf(context, chat.membersId), () => {
    const [message] = findMessages(context.db, 'id = ?', messageId);
    return message && { type: 'MessagePostedV2', orgId: chat.orgId, chatType: chat.type, message };
  });
}

/** Deletes a message and its files. */
export function deleteMessage(work: Work, chat: Chat, message: ChatMessage): void {
  tellUsers(work, memberIdsOf(work.context, chat.membersId), {
    type: 'TeamChatMessageDeleted',
    chatId: chat.id,
    messageId: message.id,
  });
  removeMessage(work, chat, message);
}

/** Deletes a message whose end clients learn in another way. */
export function removeMessage(work: Work, chat: Chat, { id, createdDateTime }: ChatMessage): void {
  const { db } = work.context;
  const activity = entriesWhere(db, 'message_id = ?', id);
  db.run('DELETE FROM messages WHERE id = ?', id);
  announceUnread(work, chat, readersOf(db, chat.id), createdDateTime);
  announceEntries(work, chat.orgId, activity);
}

/** People write text and send GIFs; all other blocks are the service's own. */
const isWrittenBlock = (block: unknown): boolean =>
  isObject(block) &&
  (block['type'] === 'TextMessageBlock'
    ? isLongText(block['text'])
    : block['type'] === 'GiphyMessageBlock' && isGif(block));

/** Every reader's client loads the film of a GIF, so it has to come from the GIF service. */
const isGif = ({ slug, src, width, height, altText, contentRating }: Readonly<Record<string, unknown>>) =>
  isText(slug) &&
  gifFilm(src, LOCAL_SERVER) !== undefined &&
  isGifSide(width) &&
  isGifSide(height) &&
  [altText, contentRating].every((text) => text === undefined || isText(text));

/** Stands for this service in addresses without a host. */
const LOCAL_SERVER = 'http://localhost';

export const isWrittenBody = (value: unknown): value is readonly MessageBlock[] =>
  Array.isArray(value) && value.every(isWrittenBlock);

export const isEmptyBody = (body: readonly MessageBlock[]): boolean =>
  body.every(({ type, text }) => type === 'TextMessageBlock' && !text?.trim());

/** The longest body of a message. Everybody who opens the chat has to load it, with up to a hundred others. */
const LONGEST_BODY = 1024 * 1024;
/** People write one text and enclose some GIFs. Pages would need seconds to draw thousands of blocks. */
const MOST_BLOCKS = 100;

/** Leaves out what clients keep with a block for themselves, and refuses messages without any content or with too much. */
export function contentOf(body: readonly MessageBlock[], hasAttachments: boolean): readonly MessageBlock[] {
  const blocks = body.map(({ id: _id, isDeleted: _deleted, ...block }): MessageBlock => ({
    ...block,
    type: block.type as MessageBlock['type'],
  }));
  if (isEmptyBody(blocks) && !hasAttachments) {
    throw badRequest('The message is empty.');
  }
  if (blocks.length > MOST_BLOCKS || JSON.stringify(blocks).length > LONGEST_BODY) {
    throw badRequest('The message is too long.');
  }
  return blocks;
}
