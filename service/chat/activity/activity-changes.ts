import type { ChatMessage } from '@common/protocol/chat-records';

import { Database } from '../../core/database';
import { Work, tellUsers } from '../../core/work';
import { Chat, threadsOf } from '../chats/chat';
import { nextTime } from '../clock';
import { activitySummary, entryOf } from './activity';
import { ADD_OLD_REACTIONS, REACTIONS_ID, addEntries } from './schema';

/**
 * Nobody hears of more entries from one chat at once. Those are the newest; clients have hardly loaded others, and read
 * them again anyway when they next show them.
 */
const MOST_EVENTS = 500;

/** Names an entry, which may be gone by now. */
interface EntryKey {
  readonly user_id: string;
  readonly id: string;
}

export const entriesWhere = (db: Database, where: string, ...values: string[]): EntryKey[] =>
  db.all<EntryKey>(`SELECT user_id, id FROM activities WHERE ${where}`, ...values);

/** Tells people who are online how these entries of theirs are now, and then how many are unread. */
export function announceEntries(work: Work, orgId: string, entries: readonly EntryKey[]): void {
  if (entries.length === 0) {
    return;
  }
  const { db, events } = work.context;
  const online = events.onlineUserIds(orgId);
  const heard = entries.filter(({ user_id: userId }) => online.has(userId));
  for (const { user_id: userId, id } of heard) {
    tellUsers(work, [userId], () => {
      const entry = entryOf(db, userId, id);
      return typeof entry === 'number'
        ? { type: 'ActivityRemoved', orgId, id, version: entry }
        : { type: 'ActivityUpdated', orgId, item: entry };
    });
  }
  new Set(heard.map(({ user_id }) => user_id)).forEach((userId) => announceSummary(work, orgId, userId));
}

/**
 * Tells people how their entries from a chat are, after it was hidden from them or they have read it. Older ones
 * than `since` and newer ones than `until` haven't changed.
 */
export function announceActivityOf(
  work: Work,
  { id, orgId }: Pick<Chat, 'id' | 'orgId'>,
  userIds: readonly string[],
  since = '',
  until = '~',
): void {
  const { db, events } = work.context;
  const online = events.onlineUserIds(orgId);
  const newest = userIds
    .filter((userId) => online.has(userId))
    .flatMap((userId) =>
      entriesWhere(
        db,
        `user_id = ? AND chat_id = ? AND happened_at > ? AND happened_at <= ?
         ORDER BY happened_at DESC LIMIT ${MOST_EVENTS}`,
        userId,
        id,
        since,
        until,
      ),
    );
  announceEntries(work, orgId, newest);
}

/** Does the same for a chat and its threads. */
export const announceActivityWithin = (
  work: Work,
  chat: Pick<Chat, 'id' | 'orgId'>,
  userIds: readonly string[],
): void =>
  [chat, ...threadsOf(work.context.db, chat.id)].forEach((one) => announceActivityOf(work, one, userIds));

/** How many summaries are still to be sent for each change, by the people they are for. */
const waiting = new WeakMap<Work, Map<string, number>>();

/** Tells somebody how much is unread: once for each change, however much of it concerns them. */
function announceSummary(work: Work, orgId: string, userId: string): void {
  const counts = waiting.get(work) ?? new Map<string, number>();
  waiting.set(work, counts.set(userId, (counts.get(userId) ?? 0) + 1));
  tellUsers(work, [userId], () => {
    const left = (counts.get(userId) ?? 1) - 1;
    counts.set(userId, left);
    return left === 0
      ? { type: 'UserActivitySummaryUpdated', orgId, ...activitySummary(work.context.db, userId) }
      : undefined;
  });
}

/** Follows a message that is new or has changed its text, after its mentions have been saved. */
export function followMessage(work: Work, { orgId }: Chat, messageId: string): void {
  const { db } = work.context;
  const ofMessage = `message_id = ? AND type <> 'Reaction'`;
  const before = entriesWhere(db, ofMessage, messageId);
  // Only mentions can go away with an edit; they may have hidden another reason.
  db.run(`DELETE FROM activities WHERE message_id = ? AND type = 'Mention'`, messageId);
  db.run(addEntries('message_id = ?'), messageId);
  const after = entriesWhere(db, ofMessage, messageId);
  const remaining = new Set(after.map(({ user_id }) => user_id));
  announceEntries(work, orgId, [...after, ...before.filter(({ user_id }) => !remaining.has(user_id))]);
}

/** Follows the reactions of a message, which lead to one entry of its author. */
export function followReactions(work: Work, { orgId }: Chat, message: ChatMessage, isNew: boolean): void {
  const { db } = work.context;
  const { id, userId, reactions = [] } = message;
  const ofReactions = `message_id = ? AND type = 'Reaction'`;
  const before = entriesWhere(db, ofReactions, id);
  if (!userId || !reactions.some(({ userIds }) => userIds.some((one) => one !== userId))) {
    db.run(`DELETE FROM activities WHERE ${ofReactions}`, id);
  } else if (isNew) {
    db.run(
      `INSERT INTO activities (user_id, id, type, chat_id, message_id, happened_at)
       SELECT author_id, ${REACTIONS_ID}, 'Reaction', chat_id, messages.id, ?
       FROM messages WHERE id = ?
       ON CONFLICT (user_id, id) DO UPDATE SET happened_at = excluded.happened_at`,
      nextTime(),
      id,
    );
  }
  const after = entriesWhere(db, ofReactions, id);
  announceEntries(work, orgId, after.length > 0 ? after : before);
}

/** Finds the entries of all messages, for conversations that were written in one go. */
export function addActivityOfAll(db: Database): void {
  db.run(addEntries('TRUE'));
  db.run(ADD_OLD_REACTIONS);
}
