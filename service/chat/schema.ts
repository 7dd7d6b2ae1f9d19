import { Migration } from '../core/database';
import { activityMigration, directThreadsMigration } from './activity/schema';
import { chatFileMigrations } from './files/schema';
import {
  markedSearchMigration,
  orderedSearchMigration,
  searchMigration,
  wholeSearchMigration,
} from './search/schema';

/**
 * A "place" is a space or a chat: both have members, and groups whose people are members too. What
 * people may edit of a place lies in `record` as JSON, what the service asks for in columns.
 */
export const chatMigrations: readonly Migration[] = [
  {
    name: 'chat',
    sql: `
      CREATE TABLE spaces (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        record TEXT NOT NULL,
        icon BLOB,
        icon_type TEXT,
        archived_at TEXT
      );
      CREATE TABLE chats (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        space_id TEXT REFERENCES spaces (id),
        type TEXT NOT NULL,
        -- Threads: the chat and message they hang on.
        parent_id TEXT REFERENCES chats (id),
        parent_message_id TEXT,
        -- The place whose members this chat has: itself, or a thread's parent.
        members_id TEXT NOT NULL,
        -- Direct messages: the sorted ids of its people, so that they get one conversation only.
        people_key TEXT,
        record TEXT NOT NULL,
        created_by TEXT REFERENCES users (id),
        created_at TEXT NOT NULL,
        archived_at TEXT
      );
      CREATE INDEX chats_by_members ON chats (members_id);
      CREATE INDEX chats_by_space ON chats (space_id);
      CREATE UNIQUE INDEX chats_by_people ON chats (org_id, people_key);

      CREATE TABLE memberships (
        place_id TEXT NOT NULL,
        user_id TEXT NOT NULL REFERENCES users (id),
        role TEXT NOT NULL,
        -- 0: only here through a group.
        is_direct INTEGER NOT NULL,
        joined_at TEXT NOT NULL,
        -- Direct messages that the person took out of their list.
        is_hidden INTEGER NOT NULL DEFAULT 0,
        PRIMARY KEY (place_id, user_id)
      ) WITHOUT ROWID;
      CREATE INDEX memberships_by_user ON memberships (user_id);
      CREATE TABLE group_grants (
        place_id TEXT NOT NULL,
        group_id TEXT NOT NULL REFERENCES user_groups (id) ON DELETE CASCADE,
        role TEXT NOT NULL,
        PRIMARY KEY (place_id, group_id)
      ) WITHOUT ROWID;
      CREATE INDEX group_grants_by_group ON group_grants (group_id);
      CREATE TABLE role_requests (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        place_id TEXT NOT NULL,
        record TEXT NOT NULL
      );
      CREATE INDEX role_requests_by_place ON role_requests (place_id);

      CREATE TABLE sections (
        id TEXT PRIMARY KEY,
        user_id TEXT NOT NULL REFERENCES users (id),
        type TEXT NOT NULL,
        -- Empty for sections of direct messages.
        space_id TEXT NOT NULL,
        name TEXT NOT NULL,
        is_collapsed INTEGER NOT NULL DEFAULT 0,
        display_order INTEGER NOT NULL,
        -- What the service made by itself: the catch-all of a space or of direct messages, or "apps".
        built_in TEXT,
        UNIQUE (user_id, type, space_id, built_in)
      );
      CREATE TABLE section_chats (
        user_id TEXT NOT NULL,
        chat_id TEXT NOT NULL REFERENCES chats (id),
        section_id TEXT NOT NULL REFERENCES sections (id) ON DELETE CASCADE,
        position INTEGER NOT NULL,
        PRIMARY KEY (user_id, chat_id)
      ) WITHOUT ROWID;
      CREATE INDEX section_chats_by_section ON section_chats (section_id, position);

      CREATE TABLE messages (
        id TEXT PRIMARY KEY,
        chat_id TEXT NOT NULL REFERENCES chats (id),
        created_at TEXT NOT NULL,
        author_id TEXT,
        pinned_at TEXT,
        record TEXT NOT NULL
      );
      -- Unread counts read nothing but this index.
      CREATE UNIQUE INDEX messages_by_time ON messages (chat_id, created_at, author_id);
      CREATE INDEX messages_by_pin ON messages (chat_id, pinned_at) WHERE pinned_at IS NOT NULL;
      CREATE TABLE mentions (
        chat_id TEXT NOT NULL,
        user_id TEXT NOT NULL,
        created_at TEXT NOT NULL,
        message_id TEXT NOT NULL REFERENCES messages (id) ON DELETE CASCADE,
        PRIMARY KEY (chat_id, user_id, created_at)
      ) WITHOUT ROWID;
      CREATE INDEX mentions_by_message ON mentions (message_id);
      -- Without a mark a person has read a chat up to the time they joined it.
      CREATE TABLE read_marks (
        chat_id TEXT NOT NULL REFERENCES chats (id),
        user_id TEXT NOT NULL,
        read_at TEXT NOT NULL,
        PRIMARY KEY (chat_id, user_id)
      ) WITHOUT ROWID;

      CREATE TABLE chat_notification_settings (
        user_id TEXT NOT NULL,
        chat_id TEXT NOT NULL REFERENCES chats (id),
        is_sound_muted INTEGER NOT NULL,
        level TEXT,
        PRIMARY KEY (user_id, chat_id)
      ) WITHOUT ROWID;
      CREATE TABLE notification_settings (
        user_id TEXT PRIMARY KEY REFERENCES users (id),
        record TEXT NOT NULL DEFAULT '{}',
        snoozed_until TEXT
      );
      -- The owner is a user for what holds in one org, a person for what holds in all.
      CREATE TABLE halvio_settings (owner_id TEXT PRIMARY KEY, record TEXT NOT NULL);
    `,
  },
  ...chatFileMigrations,
  searchMigration,
  {
    name: 'former-roles',
    sql: `
      CREATE TABLE former_roles (
        place_id TEXT NOT NULL,
        user_id TEXT NOT NULL REFERENCES users (id),
        role TEXT NOT NULL,
        PRIMARY KEY (place_id, user_id)
      ) WITHOUT ROWID;
    `,
  },
  activityMigration,
  orderedSearchMigration,
  wholeSearchMigration,
  {
    name: 'messages-by-author',
    // Nobody's own messages are unread for them.
    sql: 'CREATE INDEX messages_by_author ON messages (chat_id, author_id, created_at)',
  },
  {
    name: 'chat-authors',
    sql: `
      -- Who has ever written in a chat or its threads.
      CREATE TABLE chat_authors (
        chat_id TEXT NOT NULL REFERENCES chats (id),
        user_id TEXT NOT NULL,
        PRIMARY KEY (chat_id, user_id)
      ) WITHOUT ROWID;
      INSERT INTO chat_authors (chat_id, user_id)
        SELECT DISTINCT members_id, author_id FROM messages JOIN chats ON chats.id = chat_id
        WHERE author_id IS NOT NULL;
      CREATE TRIGGER add_chat_author AFTER INSERT ON messages WHEN new.author_id IS NOT NULL BEGIN
        INSERT OR IGNORE INTO chat_authors (chat_id, user_id)
          SELECT members_id, new.author_id FROM chats WHERE id = new.chat_id;
      END;
    `,
  },
  markedSearchMigration,
  {
    name: 'notification-settings-by-chat',
    // Each message reads those of its chat.
    sql: 'CREATE INDEX chat_notification_settings_by_chat ON chat_notification_settings (chat_id)',
  },
  directThreadsMigration,
];
