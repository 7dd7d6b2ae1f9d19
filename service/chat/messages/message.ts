import type { ChatMessage, MessageBlock } from '@common/protocol/chat-records';

import { Database } from '../../core/database';
import { isLongText, isObject, isText } from '../../core/fields';
import { found } from '../../core/http-error';
import type { Chat } from '../chats/chat';
import { withGaps } from '../search/search-words';
import { plainText } from './message-text';

interface MessageRow {
  readonly record: string;
}

const toMessage = ({ record }: MessageRow): ChatMessage => JSON.parse(record);

export function findMessages(db: Database, rest: string, ...values: (string | number)[]): ChatMessage[] {
  return db.all<MessageRow>(`SELECT record FROM messages WHERE ${rest}`, ...values).map(toMessage);
}

/** The message; 404 if it is deleted or belongs to another chat. */
export function requireMessage(db: Database, chatId: string, messageId: string): ChatMessage {
  return found(findMessages(db, 'id = ? AND chat_id = ?', messageId, chatId)[0], 'There is no such message.');
}

/** Whoever has written a message, or has started the call that it shows. It is no news to them. */
export const authorOf = ({ userId, body }: ChatMessage): string | undefined =>
  userId ?? body.map(({ createdByUserId }) => createdByUserId).find(isText);

/** Whether somebody has ever written in a chat or its threads. */
export const hasWritten = (db: Database, { membersId }: Pick<Chat, 'membersId'>, userId: string): boolean =>
  db.get('SELECT 1 FROM chat_authors WHERE chat_id = ? AND user_id = ?', membersId, userId) !== undefined;

export function insertMessage(db: Database, message: ChatMessage): void {
  db.run(
    'INSERT INTO messages (id, chat_id, created_at, author_id, pinned_at, record) VALUES (?, ?, ?, ?, ?, ?)',
    message.id,
    message.chatId,
    message.createdDateTime,
    authorOf(message) ?? null,
    message.pinnedDateTime ?? null,
    JSON.stringify(message),
  );
  // The text that the search looks in.
  db.run(
    'INSERT INTO message_texts (rowid, text) VALUES (last_insert_rowid(), ?)',
    searchTextOf(db, message),
  );
}

export function saveMessage(db: Database, message: ChatMessage): void {
  db.run(
    'UPDATE messages SET pinned_at = ?, record = ? WHERE id = ?',
    message.pinnedDateTime ?? null,
    JSON.stringify(message),
    message.id,
  );
}

/** Saves a message whose text has changed. */
export function saveEditedMessage(db: Database, message: ChatMessage): void {
  saveMessage(db, message);
  db.run(
    'UPDATE message_texts SET text = ? WHERE rowid = (SELECT rowid FROM messages WHERE id = ?)',
    searchTextOf(db, message),
    message.id,
  );
}

export const lastMessageTime = (db: Database, chatId: string): string | undefined =>
  db.get<{ time: string | null }>('SELECT max(created_at) AS time FROM messages WHERE chat_id = ?', chatId)
    ?.time ?? undefined;

/** What can be read in a message, also when it stands in an announcement. */
export const writtenIn = ({
  body,
  announcements = [],
}: Pick<ChatMessage, 'body' | 'announcements'>): string =>
  textOf([...body, ...announcements.flatMap((announcement) => announcement.body)]);

export const textOf = (body: readonly MessageBlock[]): string =>
  body.map(({ type, text }) => (type === 'TextMessageBlock' ? (text ?? '') : '')).join('\n');

const CARDS = ['IntegrationCardBlock', 'CalendarEventBlock', 'CalendarAgendaBlock'];
/** What people read of a card; the rest are its addresses, times and kinds. */
const READABLE = ['title', 'subtitle', 'text', 'label', 'value', 'location', 'description', 'name'];

/** What the search looks in. Cards belong to it, but mention nobody. */
export const searchTextOf = (db: Database, message: Pick<ChatMessage, 'body' | 'announcements'>): string => {
  const cards = message.body.filter(({ type }) => CARDS.includes(type));
  return withGaps([plainText(db, writtenIn(message)), ...cards.flatMap(readableIn)].join(' ').trim());
};

const readableIn = (content: object): readonly string[] =>
  Object.entries(content).flatMap(([key, value]: [string, unknown]) => {
    if (isLongText(value)) {
      return READABLE.includes(key) ? [value.replace(/\s+/g, ' ').trim()] : [];
    }
    return Array.isArray(value)
      ? value.filter(isObject).flatMap(readableIn)
      : isObject(value)
        ? readableIn(value)
        : [];
  });
