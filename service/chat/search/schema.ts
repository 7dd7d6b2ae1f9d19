import type { ChatMessage } from '@common/protocol/chat-records';

import { Migration } from '../../core/database';
import { searchTextOf } from '../messages/message';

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

/**
 * Messages get their rowids in the order of their times, so that a search meets the newest ones first without
 * sorting. Texts and keys have the rowids of their messages. VACUUM would change them.
 */
export const orderedSearchMigration: Migration = {
  name: 'chat-search-in-order',
  sql: `
    DROP TRIGGER forget_message_text;
    CREATE TEMP TABLE places AS
      SELECT rowid AS old, row_number() OVER (ORDER BY created_at, rowid) AS new FROM messages;
    CREATE UNIQUE INDEX temp.places_by_old ON places (old);

    CREATE VIRTUAL TABLE ordered_texts USING fts5 (
      text, tokenize = 'unicode61 remove_diacritics 2', prefix = '1 2 3'
    );
    INSERT INTO ordered_texts (rowid, text)
      SELECT new, text FROM places JOIN message_texts ON message_texts.rowid = old ORDER BY new;
    DROP TABLE message_texts;
    ALTER TABLE ordered_texts RENAME TO message_texts;

    -- In two steps, because two messages can't have the same rowid in between.
    UPDATE messages SET rowid = -(SELECT new FROM places WHERE old = messages.rowid);
    UPDATE messages SET rowid = -rowid;
    DROP TABLE places;

    -- What a search filters by, in rows so small that many of them are read at once.
    CREATE TABLE message_keys (
      id INTEGER PRIMARY KEY,
      -- The rowids of the chat and the author.
      chat INTEGER NOT NULL,
      author INTEGER,
      created_at TEXT NOT NULL
    );
    INSERT INTO message_keys (id, chat, author, created_at)
      SELECT messages.rowid, chats.rowid, users.rowid, messages.created_at
      FROM messages JOIN chats ON chats.id = chat_id LEFT JOIN users ON users.id = author_id
      ORDER BY messages.rowid;
    CREATE TRIGGER add_message_keys AFTER INSERT ON messages BEGIN
      INSERT INTO message_keys (id, chat, author, created_at) VALUES (
        new.rowid,
        (SELECT rowid FROM chats WHERE id = new.chat_id),
        (SELECT rowid FROM users WHERE id = new.author_id),
        new.created_at
      );
    END;
    CREATE TRIGGER forget_message AFTER DELETE ON messages BEGIN
      DELETE FROM message_texts WHERE rowid = old.rowid;
      DELETE FROM message_keys WHERE id = old.rowid;
    END;
  `,
};

/** Finds words also in cards, and in scripts without blanks. */
export const wholeSearchMigration: Migration = {
  name: 'chat-search-whole',
  run: (db) => {
    const next = (after: number) =>
      db.all<{ number: number; record: string }>(
        'SELECT rowid AS number, record FROM messages WHERE rowid > ? ORDER BY rowid LIMIT 1000',
        after,
      );
    for (let rows = next(0); rows.length; rows = next(rows.at(-1)?.number ?? 0)) {
      for (const { number, record } of rows) {
        const message: ChatMessage = JSON.parse(record);
        db.run('UPDATE message_texts SET text = ? WHERE rowid = ?', searchTextOf(db, message), number);
      }
    }
  },
};

/** Takes vowel signs for letters, without which a short Thai word is only its first consonant. */
export const markedSearchMigration: Migration = {
  name: 'chat-search-marks',
  sql: `
    DROP TRIGGER forget_message;
    -- What makes a sign a picture says nothing by itself.
    CREATE VIRTUAL TABLE marked_texts USING fts5 (
      text, prefix = '1 2 3',
      tokenize = "unicode61 remove_diacritics 2 categories 'L* N* Co M*' separators '\uFE0E\uFE0F'"
    );
    INSERT INTO marked_texts (rowid, text) SELECT rowid, text FROM message_texts;
    DROP TABLE message_texts;
    ALTER TABLE marked_texts RENAME TO message_texts;
    CREATE TRIGGER forget_message AFTER DELETE ON messages BEGIN
      DELETE FROM message_texts WHERE rowid = old.rowid;
      DELETE FROM message_keys WHERE id = old.rowid;
    END;
  `,
};
