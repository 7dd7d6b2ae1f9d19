import { expect, it } from 'vitest';

import { Database } from '../../core/database';
import { migrations } from '../../migrations';
import { searchMessages } from './search';

it('brings the messages of an older data folder into the order of their times', () => {
  const db = new Database();
  db.migrate(
    migrations.slice(
      0,
      migrations.findIndex(({ name }) => name === 'chat-search-in-order'),
    ),
  );
  db.run("INSERT INTO orgs (id, stytch_id, record, security_policy) VALUES ('org', 'org', '{}', '{}')");
  db.run("INSERT INTO users (id, org_id, record) VALUES ('ann', 'org', '{}')");
  db.run(
    `INSERT INTO chats (id, org_id, type, members_id, record, created_at)
     VALUES ('chat', 'org', 'Direct', 'chat', '{}', '2026')`,
  );
  db.run("INSERT INTO memberships VALUES ('chat', 'ann', 'Contributor', 1, '2026', 0)");
  for (const day of [3, 1, 4, 2]) {
    db.run(
      `INSERT INTO messages (id, chat_id, created_at, author_id, record)
       VALUES ('${day}', 'chat', '2026-01-0${day}T09:00:00.000Z', 'ann', '{"body":[{"type":"TextMessageBlock","text":"会議 day number ${day}"}]}')`,
    );
    db.run(`INSERT INTO message_texts (rowid, text) VALUES (last_insert_rowid(), 'day number ${day}')`);
  }
  db.run("DELETE FROM messages WHERE id = '4'");

  db.migrate(migrations);
  db.run("DELETE FROM messages WHERE id = '2'");
  const found = (searchText: string, fromUserIds: string[] = []) =>
    searchMessages(db, 'ann', {
      ...{ searchText, fromUserIds, spaceIds: [], channelIds: [], includeDms: true, skip: 0, top: 10 },
    }).results.map(({ messageId, searchHighlights }) => `${messageId}: ${searchHighlights[0]}`);
  expect(found('day', ['ann'])).toEqual(['3: 会議 **day** number 3', '1: 会議 **day** number 1']);
  expect(found('議')).toEqual(['3: 会**議** day number 3', '1: 会**議** day number 1']);
  db.close();
});
