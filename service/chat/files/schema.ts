import { Migration } from '../../core/database';

/** Files lie in the database, in the pieces in which they came, so that a backup is one file. */
export const chatFileMigrations: readonly Migration[] = [
  {
    name: 'chat-files',
    sql: `
      CREATE TABLE chat_files (
        id TEXT PRIMARY KEY,
        chat_id TEXT NOT NULL REFERENCES chats (id),
        uploaded_by TEXT NOT NULL REFERENCES users (id),
        total_size INTEGER NOT NULL,
        -- None until a message carries the file.
        message_id TEXT REFERENCES messages (id) ON DELETE CASCADE,
        -- The message's time and the file's place in it: the order of file lists.
        listed_at TEXT,
        record TEXT NOT NULL
      );
      CREATE INDEX chat_files_by_chat ON chat_files (chat_id, listed_at);
      CREATE INDEX chat_files_by_message ON chat_files (message_id);
      CREATE TABLE chat_file_chunks (
        file_id TEXT NOT NULL REFERENCES chat_files (id) ON DELETE CASCADE,
        position INTEGER NOT NULL,
        content BLOB NOT NULL,
        PRIMARY KEY (file_id, position)
      );
    `,
  },
  {
    name: 'chat-file-views',
    sql: `
      -- What the service makes from a file: its thumbnail, or the PDF of an Office document. NULL if that failed.
      CREATE TABLE chat_file_views (
        file_id TEXT NOT NULL REFERENCES chat_files (id) ON DELETE CASCADE,
        kind TEXT NOT NULL,
        content BLOB,
        PRIMARY KEY (file_id, kind)
      );
      -- When the last piece of the file came. NULL once the file is complete and in a message.
      ALTER TABLE chat_files ADD COLUMN touched_at TEXT;
      UPDATE chat_files SET touched_at = record ->> 'createdDateTime'
        WHERE message_id IS NULL OR record ->> 'uploadStatus' = 'InProgress';
      CREATE INDEX chat_files_by_touch ON chat_files (touched_at) WHERE touched_at IS NOT NULL;
    `,
  },
];
