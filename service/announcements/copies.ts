import { searchTextOf } from '../chat/messages/message';
import { Database } from '../core/database';
import { StoredAnnouncement, publicRecord } from './announcement';

const MESSAGES =
  'SELECT message_id FROM announcement_recipients WHERE announcement_id = ? AND message_id IS NOT NULL';

/** Brings the copies in all messages that show an announcement up to date, and what the search finds of it. */
export function changeCopies(db: Database, announcement: StoredAnnouncement): void {
  db.run(
    `UPDATE messages SET record = json_set(record, '$.announcements', json(?)) WHERE id IN (${MESSAGES})`,
    JSON.stringify([publicRecord(db, announcement)]),
    announcement.id,
  );
  db.run(
    `UPDATE message_texts SET text = ? WHERE rowid IN (SELECT rowid FROM messages WHERE id IN (${MESSAGES}))`,
    searchTextOf(db, announcement),
    announcement.id,
  );
}
