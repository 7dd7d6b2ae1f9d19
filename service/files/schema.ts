import { Migration } from '../core/database';

/** What files contain, for chats and the library alike. It lies in the database, so that a backup is one file. */
export const fileMigrations: readonly Migration[] = [
  {
    name: 'file-contents',
    sql: `
      -- A chat file has its own id here; each version of a library file has another one.
      CREATE TABLE contents (id TEXT PRIMARY KEY) WITHOUT ROWID;
      -- In the pieces in which they came.
      CREATE TABLE content_chunks (
        content_id TEXT NOT NULL REFERENCES contents (id) ON DELETE CASCADE ON UPDATE CASCADE,
        position INTEGER NOT NULL,
        content BLOB NOT NULL,
        PRIMARY KEY (content_id, position)
      );
      -- What the service makes from a file: its thumbnail, or the PDF of an Office document. NULL if that failed.
      CREATE TABLE content_views (
        content_id TEXT NOT NULL REFERENCES contents (id) ON DELETE CASCADE ON UPDATE CASCADE,
        kind TEXT NOT NULL,
        content BLOB,
        PRIMARY KEY (content_id, kind)
      );
      INSERT INTO contents (id) SELECT id FROM chat_files;
      INSERT INTO content_chunks (content_id, position, content)
        SELECT file_id, position, content FROM chat_file_chunks;
      INSERT INTO content_views (content_id, kind, content) SELECT file_id, kind, content FROM chat_file_views;
      DROP TABLE chat_file_chunks;
      DROP TABLE chat_file_views;
      CREATE TRIGGER forget_chat_content AFTER DELETE ON chat_files BEGIN
        DELETE FROM contents WHERE id = old.id;
      END;
    `,
  },
];
