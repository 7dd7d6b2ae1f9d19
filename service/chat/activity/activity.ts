import type { ActivityItem, ActivityItemType, ActivitySummary } from '@common/protocol/activity-records';
import type { ChatTypes } from '@common/protocol/chat-enums';
import type { ChatMessage } from '@common/protocol/chat-records';

import { Database } from '../../core/database';

interface ActivityRow {
  readonly id: string;
  readonly type: ActivityItemType;
  readonly happened_at: string;
  readonly org_id: string;
  readonly chat_type: ChatTypes;
  readonly chat_id: string;
  readonly parent_id: string | null;
  readonly space_id: string | null;
  readonly record: string;
  readonly is_unread: number;
}

/** What a person may read now: whoever has left a conversation finds nothing of it. */
const SELECT_ACTIVITY = `
  SELECT activities.id, activities.type, happened_at, org_id, chats.type AS chat_type, activities.chat_id,
    parent_id, space_id, messages.record,
    activities.type <> 'Reaction' AND is_hidden = 0
      AND happened_at > coalesce(read_at, joined_at) AS is_unread
  FROM activities
    JOIN chats ON chats.id = activities.chat_id
    JOIN memberships ON place_id = members_id AND memberships.user_id = activities.user_id
    JOIN messages ON messages.id = message_id
    LEFT JOIN read_marks ON read_marks.chat_id = activities.chat_id AND read_marks.user_id = activities.user_id
  WHERE archived_at IS NULL AND activities.user_id = ?`;

/**
 * A number that is greater than all before, also after a restart. What clients hear of an entry carries one
 * from the moment at which it was read, so that they can tell what is newest.
 */
function nextVersion(db: Database): number {
  const row = db.get<{ version: number }>(
    'UPDATE activity_clock SET version = max(version + 1, ?) RETURNING version',
    Date.now(),
  );
  return row?.version ?? 0;
}

function find(db: Database, rest: string, ...values: (string | number)[]): ActivityItem[] {
  const version = nextVersion(db);
  return db.all<ActivityRow>(`${SELECT_ACTIVITY} ${rest}`, ...values).map((row) => {
    const message: ChatMessage = JSON.parse(row.record);
    const reactions = (message.reactions ?? []).map(({ emoji, userIds }) => ({
      emoji,
      userIds: userIds.filter((id) => id !== message.userId),
    }));
    return {
      id: row.id,
      version,
      type: row.type,
      activityDateTime: row.happened_at,
      chatType: row.chat_type,
      channelId: row.chat_id,
      ...(row.parent_id && { parentChannelId: row.parent_id }),
      ...(row.space_id && { spaceId: row.space_id }),
      messageId: message.id,
      message: { ...message, orgId: row.org_id },
      ...(row.type === 'Reaction' && {
        reaction: {
          reactorUserIds: [...new Set(reactions.flatMap(({ userIds }) => userIds))],
          emojis: reactions.filter(({ userIds }) => userIds.length > 0).map(({ emoji }) => emoji),
        },
      }),
      isUnread: row.is_unread === 1,
      unreadCount: row.is_unread,
    };
  });
}

export interface ActivityPage {
  readonly types: readonly ActivityItemType[];
  readonly isUnread: boolean;
  readonly size: number;
  /** The last entry before the page. */
  readonly after?: { readonly time: string; readonly id: string };
}

/** Newest first. One entry more than asked for tells that there is another page. */
export const activityOf = (db: Database, userId: string, page: ActivityPage): ActivityItem[] =>
  find(
    db,
    `AND (happened_at, activities.id) < (?, ?) AND activities.type IN (SELECT value FROM json_each(?))
       AND (? = 0 OR is_unread) ORDER BY happened_at DESC, activities.id DESC LIMIT ?`,
    userId,
    page.after?.time ?? '~',
    page.after?.id ?? '',
    JSON.stringify(page.types),
    Number(page.isUnread),
    page.size + 1,
  );

/** The entry as the person may see it now, or the version of its absence. */
export function entryOf(db: Database, userId: string, id: string): ActivityItem | number {
  const [item] = find(db, 'AND activities.id = ?', userId, id);
  return item ?? nextVersion(db);
}

export function activitySummary(db: Database, userId: string): ActivitySummary {
  const rows = db.all<{ type: ActivityItemType; count: number }>(
    `SELECT activities.type, count(*) AS count
     FROM memberships CROSS JOIN chats ON members_id = place_id
       LEFT JOIN read_marks ON read_marks.chat_id = chats.id AND read_marks.user_id = memberships.user_id
       CROSS JOIN activities ON activities.user_id = memberships.user_id
         AND activities.chat_id = chats.id AND happened_at > coalesce(read_at, joined_at)
     WHERE memberships.user_id = ? AND is_hidden = 0 AND archived_at IS NULL AND activities.type <> 'Reaction'
     GROUP BY activities.type`,
    userId,
  );
  const count = (type: ActivityItemType) => rows.find((row) => row.type === type)?.count ?? 0;
  return {
    unreadCount: rows.reduce((sum, row) => sum + row.count, 0),
    dms: count('DirectMessage'),
    mentions: count('Mention'),
    threadMessages: count('ThreadMessage'),
    replies: count('Reply'),
    version: nextVersion(db),
  };
}
