import { Migration } from '../../core/database';

/** Makes the entries for messages, or adapts them, where the condition on `message_id` holds. */
export const addEntries = (condition: string): string => `
  INSERT INTO activities (user_id, id, type, chat_id, message_id, happened_at)
  SELECT user_id, message_id, type, chat_id, message_id, created_at
  FROM activity_reasons JOIN messages ON messages.id = message_id
  WHERE user_id IS NOT NULL AND user_id IS NOT author_id AND ${condition}
  -- The most important reason comes last and stays.
  ORDER BY reason DESC
  ON CONFLICT (user_id, id) DO UPDATE SET type = excluded.type`;

export const REACTIONS_ID = `'reactions-' || messages.id`;

/** Makes the entries for all reactions that were there before anybody kept entries. */
export const ADD_OLD_REACTIONS = `
  INSERT OR IGNORE INTO activities (user_id, id, type, chat_id, message_id, happened_at)
  SELECT author_id, ${REACTIONS_ID}, 'Reaction', chat_id, messages.id,
    max(coalesce(strftime('%Y-%m-%dT%H:%M:%fZ', one.value ->> 'emojiGroupTimestamp'), created_at))
  FROM messages, json_each(record, '$.reactions') AS one, json_each(one.value, '$.userIds') AS reactor
  WHERE author_id IS NOT NULL AND reactor.value <> author_id
  GROUP BY messages.id`;

const REASONS = `
  SELECT messages.id, user_id, 1, 'DirectMessage'
  FROM chats JOIN messages ON chat_id = chats.id JOIN memberships ON place_id = members_id
  WHERE chats.type = 'Direct'
  UNION ALL
  SELECT message_id, user_id, 2, 'Mention' FROM mentions
  UNION ALL
  SELECT messages.id, answered.author_id, 3, 'Reply'
  FROM messages JOIN messages AS answered ON answered.id = messages.record ->> 'replyToMessageId'
  UNION ALL
  -- Threads belong to whoever started them, wrote the message that they hang on, or wrote in them before.
  SELECT messages.id, created_by, 4, 'ThreadMessage'
  FROM chats JOIN messages ON chat_id = chats.id WHERE chats.type = 'Thread'
  UNION ALL
  SELECT messages.id, parent.author_id, 4, 'ThreadMessage'
  FROM chats JOIN messages ON messages.chat_id = chats.id
    JOIN messages AS parent ON parent.id = parent_message_id
  UNION ALL
  SELECT messages.id, earlier.author_id, 4, 'ThreadMessage'
  FROM chats JOIN messages ON messages.chat_id = chats.id
    -- The plus has SQLite pick out the threads before it pairs their messages.
    JOIN messages AS earlier ON earlier.chat_id = +chats.id AND earlier.created_at < messages.created_at
  WHERE chats.type = 'Thread'`;

export const activityMigration: Migration = {
  name: 'chat-activity',
  sql: `
    -- What others did that concerns somebody. Whether it is unread follows from their read marks.
    CREATE TABLE activities (
      user_id TEXT NOT NULL,
      id TEXT NOT NULL,
      type TEXT NOT NULL,
      chat_id TEXT NOT NULL REFERENCES chats (id),
      message_id TEXT NOT NULL REFERENCES messages (id) ON DELETE CASCADE,
      happened_at TEXT NOT NULL,
      PRIMARY KEY (user_id, id)
    ) WITHOUT ROWID;
    CREATE INDEX activities_by_time ON activities (user_id, happened_at, id);
    CREATE INDEX activities_by_chat ON activities (user_id, chat_id, happened_at, type);
    CREATE INDEX activities_by_message ON activities (message_id);
    CREATE TABLE activity_clock (version INTEGER NOT NULL);
    INSERT INTO activity_clock VALUES (0);

    -- Whom a message concerns and why. Of several reasons, the one with the lowest number counts.
    CREATE VIEW activity_reasons (message_id, user_id, reason, type) AS ${REASONS};

    ${addEntries('TRUE')};
    ${ADD_OLD_REACTIONS};
  `,
};

const DIRECT_THREADS = `
  FROM messages JOIN chats ON chats.id = chat_id JOIN chats AS channels ON channels.id = chats.parent_id
    JOIN memberships ON place_id = channels.id
  WHERE channels.type = 'Direct'`;

export const directThreadsMigration: Migration = {
  name: 'activity-in-threads-of-direct-messages',
  sql: `
    DROP VIEW activity_reasons;
    CREATE VIEW activity_reasons (message_id, user_id, reason, type) AS ${REASONS}
      UNION ALL
      -- Those of a direct message belong to all its people, who are notified of each answer as well.
      SELECT messages.id, user_id, 4, 'ThreadMessage' ${DIRECT_THREADS};

    INSERT OR IGNORE INTO activities (user_id, id, type, chat_id, message_id, happened_at)
      SELECT user_id, messages.id, 'ThreadMessage', chat_id, messages.id, messages.created_at
      ${DIRECT_THREADS} AND user_id IS NOT author_id;
  `,
};
