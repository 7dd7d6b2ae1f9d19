import type { ChatTypes } from '@common/protocol/chat-enums';
import type { ReadInformationResponse } from '@common/protocol/chat-records';

import { tellFrom } from '../../accounts/sessions/reach';
import { Database } from '../../core/database';
import { Work, afterwards, ownWork } from '../../core/work';
import { announceActivityOf } from '../activity/activity-changes';
import { Chat } from '../chats/chat';

/** Somebody who reads a chat. */
export interface Reader {
  readonly userId: string;
  readonly personId: string;
}

/** What one person has read of one chat. Bots have no `personId`. */
export interface Unread {
  readonly userId: string;
  readonly personId: string | null;
  readonly chatType: ChatTypes;
  readonly information: Required<ReadInformationResponse> & { readonly orgId: string };
}

interface UnreadRow {
  readonly org_id: string;
  readonly user_id: string;
  readonly person_id: string | null;
  readonly chat_id: string;
  readonly parent_id: string | null;
  readonly type: ChatTypes;
  /** Whether the chat is a direct message, or a thread in one. */
  readonly is_direct: number;
  readonly read_at: string;
  readonly messages: number;
  readonly mentions: number;
}

/**
 * Counts what people haven't read. Their own messages never count; without a read mark, everything before
 * they joined counts as read. The marks are put down, or they would be looked up anew for each pair of readers.
 */
const SELECT_UNREAD = `
  WITH marks AS MATERIALIZED (
    SELECT chats.org_id, memberships.user_id, chats.id AS chat_id, parent_id, type,
      EXISTS (SELECT 1 FROM chats AS channels
        WHERE channels.id = coalesce(chats.parent_id, chats.id) AND channels.type = 'Direct') AS is_direct,
      coalesce(read_marks.read_at, joined_at) AS read_at
    FROM memberships JOIN chats ON members_id = place_id
      LEFT JOIN read_marks ON read_marks.chat_id = chats.id AND read_marks.user_id = memberships.user_id
    WHERE archived_at IS NULL AND `;
/** Each message is counted once, however many people haven't read it. */
const COUNT_UNREAD = `
  ), steps AS (
    SELECT chat_id, read_at, lead(read_at, 1, '~') OVER (PARTITION BY chat_id ORDER BY read_at) AS until
    FROM (SELECT DISTINCT chat_id, read_at FROM marks)
  ), counts AS (
    SELECT *, (SELECT count(*) FROM messages
      WHERE chat_id = steps.chat_id AND created_at > read_at AND created_at <= until) AS messages
    FROM steps
  ), sums AS (
    SELECT chat_id, read_at,
      sum(messages) OVER (PARTITION BY chat_id ORDER BY read_at DESC) AS messages
    FROM counts
  )
  SELECT marks.*, person_id,
    sums.messages - (SELECT count(*) FROM messages
      WHERE chat_id = marks.chat_id AND author_id = user_id AND created_at > marks.read_at) AS messages,
    (SELECT count(*) FROM mentions
      WHERE chat_id = marks.chat_id AND mentions.user_id = marks.user_id AND created_at > marks.read_at) AS mentions
  FROM marks JOIN sums USING (chat_id, read_at) JOIN users ON users.id = user_id WHERE removed_at IS NULL`;

const toUnread = (row: UnreadRow): Unread => ({
  userId: row.user_id,
  personId: row.person_id,
  chatType: row.type,
  information: {
    orgId: row.org_id,
    internalChatId: row.chat_id,
    parentChannelId: row.parent_id,
    lastReadDateTime: row.read_at,
    unreadMessageCount: row.messages,
    // In a direct message, every message counts as a mention. The client's `unread-counts.ts` does the same: change both,
    // or the change has no effect.
    unreadMentionCount: row.is_direct ? row.messages : row.mentions,
  },
});

const find = (db: Database, where: string, ...values: string[]) =>
  db.all<UnreadRow>(SELECT_UNREAD + where + COUNT_UNREAD, ...values).map(toUnread);

/** What is unread for a person in all chats of their lists, threads included. */
export const unreadOfUser = (db: Database, userId: string) =>
  find(db, 'memberships.user_id = ? AND is_hidden = 0', userId);

export const unreadOf = (db: Database, chatId: string, userId: string): Unread | undefined =>
  find(db, 'chats.id = ? AND memberships.user_id = ?', chatId, userId)[0];

/**
 * The members who hear of news in a chat, because they are connected: others read it when they come. Former members of
 * the org stay in their direct messages but hear nothing, and neither does whoever hasn't accepted the invitation to the
 * org.
 */
export const readersOf = (db: Database, chatId: string): Reader[] =>
  db.all<Reader>(
    `SELECT user_id AS userId, person_id AS personId
     FROM chats JOIN memberships ON place_id = members_id JOIN users ON users.id = user_id
     WHERE chats.id = ? AND removed_at IS NULL AND is_registered AND is_connected(person_id)`,
    chatId,
  );

/**
 * Tells readers how much is unread for them in a chat. With `changedAt`, whoever has read past that time learns nothing.
 */
export function announceUnread(
  work: Work,
  { id, orgId }: Pick<Chat, 'id' | 'orgId'>,
  readers: readonly Reader[],
  changedAt = '~',
): void {
  afterwards(work, () => {
    const userIds = JSON.stringify(readers.map(({ userId }) => userId));
    const isReader = 'chats.id = ? AND memberships.user_id IN (SELECT value FROM json_each(?))';
    for (const { personId, information } of find(work.context.db, isReader, id, userIds)) {
      if (personId && information.lastReadDateTime < changedAt) {
        tellFrom(ownWork(work.context), orgId, [personId], {
          type: 'InternalChatReadInformationUpdated',
          ...information,
        });
      }
    }
  });
}

/** Moves somebody's read mark, which also changes what of their activity is unread. */
export function moveReadMark(
  work: Work,
  { id, orgId }: Pick<Chat, 'id' | 'orgId'>,
  userId: string,
  time: string,
): void {
  const { db } = work.context;
  const before = db.get<{ time: string }>(
    `SELECT coalesce(read_at, joined_at) AS time
     FROM chats JOIN memberships ON place_id = members_id
       LEFT JOIN read_marks ON chat_id = chats.id AND read_marks.user_id = memberships.user_id
     WHERE chats.id = ? AND memberships.user_id = ?`,
    id,
    userId,
  );
  setReadMark(db, id, userId, time);
  const [from = time, to = time] = [before?.time ?? time, time].sort();
  announceActivityOf(work, { id, orgId }, [userId], from, to);
}

export function setReadMark(db: Database, chatId: string, userId: string, time: string): void {
  db.run(
    `INSERT INTO read_marks (chat_id, user_id, read_at) VALUES (?, ?, ?)
     ON CONFLICT (chat_id, user_id) DO UPDATE SET read_at = excluded.read_at`,
    chatId,
    userId,
    time,
  );
}
