/*
 * Builds the tables for announcements, their files and their recipients, and the view that shows
 * these files next to those of chats. A recipient's row carries the state of one delivery: it
 * starts as due without a message, and later holds the message's id and its chat. Deleting an
 * announcement's row takes its files and recipients along, and a trigger removes the content of
 * each deleted file.
 */
import { Migration } from '../core/database';

/**
 * The order matters, since the last entry drops the view that the one before it creates, then
 * builds it anew on the added chat_id. In that view a file appears once for each recipient whose
 * message exists; the inner join leaves out those still without one. Its sorting key is the
 * message's time followed by 999 minus the position: the first file, at position 0, gets 999, the
 * third gets 997, and a missing position counts as 0. Sorted downwards as text, the files of one
 * message thus keep their order while the number has three digits.
 */
export const announcementMigrations: readonly Migration[] = [
  {
    name: 'announcements',
    sql: `
      CREATE TABLE announcements (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        name TEXT NOT NULL,
        body TEXT NOT NULL,
        is_for_primary_users INTEGER NOT NULL,
        status TEXT NOT NULL,
        created_by TEXT NOT NULL REFERENCES users (id),
        created_at TEXT NOT NULL,
        published_at TEXT
      );
      CREATE INDEX announcements_by_org ON announcements (org_id);
      -- The content lies under the same id as with the files of chats.
      CREATE TABLE announcement_files (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        -- None until an announcement is saved with the file.
        announcement_id TEXT REFERENCES announcements (id) ON DELETE CASCADE,
        position INTEGER,
        total_size INTEGER NOT NULL,
        touched_at TEXT,
        record TEXT NOT NULL
      );
      CREATE INDEX announcement_files_by_announcement ON announcement_files (announcement_id, position);
      CREATE TRIGGER forget_announcement_content AFTER DELETE ON announcement_files BEGIN
        DELETE FROM contents WHERE id = old.id;
      END;
      CREATE TABLE announcement_recipients (
        announcement_id TEXT NOT NULL REFERENCES announcements (id) ON DELETE CASCADE,
        user_id TEXT NOT NULL REFERENCES users (id),
        -- The message in their chat, once it is there.
        message_id TEXT,
        -- 1 while that message still has to be written, or to be removed.
        is_due INTEGER NOT NULL DEFAULT 1,
        PRIMARY KEY (announcement_id, user_id)
      );
      CREATE INDEX announcement_recipients_due ON announcement_recipients (is_due) WHERE is_due;
      CREATE INDEX announcement_recipients_by_user ON announcement_recipients (user_id);
    `,
  },
  {
    name: 'files-in-chats',
    sql: `
      -- All files that messages show: their own, and those of the announcements in them, which can't be deleted there.
      CREATE VIEW shown_files AS
        SELECT id, chat_id, uploaded_by, total_size, message_id, listed_at, record, library_file_id FROM chat_files
        UNION ALL
        SELECT announcement_files.id, chat_id, announcement_files.record ->> 'uploadedById', total_size, message_id,
          created_at || ' ' || (999 - coalesce(position, 0)),
          json_set(announcement_files.record, '$.isAnnouncementFile', json('true')), NULL
        FROM announcement_recipients JOIN announcement_files USING (announcement_id)
          JOIN messages ON messages.id = message_id;
    `,
  },
  {
    name: 'announcements-by-chat',
    sql: `
      DROP VIEW shown_files;
      -- The chat of the message. Without it, the files of one chat would be looked for among all recipients.
      ALTER TABLE announcement_recipients ADD COLUMN chat_id TEXT;
      UPDATE announcement_recipients SET chat_id = (SELECT chat_id FROM messages WHERE id = message_id);
      CREATE INDEX announcement_recipients_by_chat ON announcement_recipients (chat_id);
      CREATE VIEW shown_files AS
        SELECT id, chat_id, uploaded_by, total_size, message_id, listed_at, record, library_file_id FROM chat_files
        UNION ALL
        SELECT announcement_files.id, announcement_recipients.chat_id, announcement_files.record ->> 'uploadedById',
          total_size, message_id, created_at || ' ' || (999 - coalesce(position, 0)),
          json_set(announcement_files.record, '$.isAnnouncementFile', json('true')), NULL
        FROM announcement_recipients JOIN announcement_files USING (announcement_id)
          JOIN messages ON messages.id = message_id;
    `,
  },
];
