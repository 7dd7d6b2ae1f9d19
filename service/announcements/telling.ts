/*
 * Tells users of changes to announcements and their files. Who hears is read at the moment of the
 * call: those with the right to write, and the recipients stored when the announcement was
 * published, so that table has to be up to date before.
 */
import type { ChatSocketMessage } from '@common/protocol/chat-socket-events';

import { userIdsWith } from '../accounts/rights';
import { Database } from '../core/database';
import { Work, tellUsers } from '../core/work';
import { StoredAnnouncement, fullRecord, publicRecord } from './announcement';

export const WRITES_ANNOUNCEMENTS = 'halvio.halvio_admin|admin';

const recipientsOf = (db: Database, announcementId: string): string[] =>
  db
    .all<{ id: string }>(
      'SELECT user_id AS id FROM announcement_recipients WHERE announcement_id = ?',
      announcementId,
    )
    .map(({ id }) => id);

/** Those who write announcements learn everything; the others only what was published to them. */
export function tellAnnouncement(
  work: Work,
  type: 'AnnouncementCreated' | 'AnnouncementUpdated',
  announcement: StoredAnnouncement,
): void {
  const { context } = work;
  const writers = userIdsWith(context, announcement.orgId, WRITES_ANNOUNCEMENTS);
  tellUsers(work, writers, { type, announcement: fullRecord(context, announcement) });
  // Writers are taken out, so that nobody gets the public record after the full one. A draft has
  // no recipients yet; the set is then empty and only the writers are told.
  const readers = new Set(recipientsOf(context.db, announcement.id));
  writers.forEach((userId) => readers.delete(userId));
  if (readers.size > 0) {
    tellUsers(work, readers, { type, announcement: publicRecord(context.db, announcement) });
  }
}

export function tellOfFile(
  work: Work,
  { orgId, announcementId }: { readonly orgId: string; readonly announcementId: string | null },
  event: ChatSocketMessage,
): void {
  const writers = userIdsWith(work.context, orgId, WRITES_ANNOUNCEMENTS);
  tellUsers(work, [...writers, ...recipientsOf(work.context.db, announcementId ?? '')], event);
}
