import { Migration } from '../../core/database';

export const searchMigration: Migration = {
  name: 'chat-search',
  sql: `
    -- The plain text of each message, under the message's own rowid.
    CREATE VIRTUAL TABLE message_texts USING fts5 (text, tokenize = 'unicode61 remove_diacritics 2');
    CREATE TRIGGER forget_message_text AFTER DELETE ON messages BEGIN
      DELETE FROM message_texts WHERE rowid = old.rowid;
    END;
    CREATE TABLE recent_searches (
      id TEXT PRIMARY KEY,
      user_id TEXT NOT NULL REFERENCES users (id),
      text TEXT NOT NULL,
      searched_at TEXT NOT NULL
    );
    CREATE INDEX recent_searches_by_user ON recent_searches (user_id, searched_at);
  `,
};
