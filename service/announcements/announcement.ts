import type { AnnouncementStatus } from '@common/protocol/chat-enums';
import type { Announcement, ChatFile, MessageBlock } from '@common/protocol/chat-records';

import { attachmentOf } from '../chat/files/chat-file';
import { nextTime } from '../chat/clock';
import { ServiceContext } from '../core/context';
import { Database } from '../core/database';
import { userById } from '../people/users';

export interface StoredAnnouncement {
  readonly id: string;
  readonly orgId: string;
  readonly name: string;
  readonly body: readonly MessageBlock[];
  readonly isForPrimaryUsers: boolean;
  readonly status: AnnouncementStatus;
  readonly createdBy: string;
  readonly createdAt: string;
  readonly publishedAt: string | null;
}

interface AnnouncementRow extends Omit<StoredAnnouncement, 'body' | 'isForPrimaryUsers'> {
  readonly body: string;
  readonly isForPrimaryUsers: number;
}

export const findAnnouncements = (db: Database, where: string, ...values: string[]): StoredAnnouncement[] =>
  db
    .all<AnnouncementRow>(
      `SELECT id, org_id AS orgId, name, body, is_for_primary_users AS isForPrimaryUsers, status,
         created_by AS createdBy, created_at AS createdAt, published_at AS publishedAt
       FROM announcements WHERE ${where}`,
      ...values,
    )
    .map((row) => ({
      ...row,
      body: JSON.parse(row.body),
      isForPrimaryUsers: row.isForPrimaryUsers === 1,
    }));

export function saveAnnouncement(db: Database, announcement: StoredAnnouncement): void {
  db.run(
    `INSERT INTO announcements
       (id, org_id, name, body, is_for_primary_users, status, created_by, created_at, published_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)
     ON CONFLICT (id) DO UPDATE SET name = excluded.name, body = excluded.body, status = excluded.status,
       is_for_primary_users = excluded.is_for_primary_users, published_at = excluded.published_at`,
    announcement.id,
    announcement.orgId,
    announcement.name,
    JSON.stringify(announcement.body),
    Number(announcement.isForPrimaryUsers),
    announcement.status,
    announcement.createdBy,
    announcement.createdAt,
    announcement.publishedAt,
  );
}

export interface AnnouncementFile {
  readonly orgId: string;
  readonly announcementId: string | null;
  readonly totalSize: number;
  readonly record: ChatFile;
}

export const findAnnouncementFiles = (db: Database, where: string, ...values: string[]): AnnouncementFile[] =>
  db
    .all<Omit<AnnouncementFile, 'record'> & { readonly record: string }>(
      `SELECT org_id AS orgId, announcement_id AS announcementId, total_size AS totalSize, record
       FROM announcement_files WHERE ${where}`,
      ...values,
    )
    .map((row) => ({ ...row, record: JSON.parse(row.record) }));

/** Gives these files to an announcement, in this order, and removes those that it had before. */
export function attachFiles(db: Database, announcementId: string, fileIds: readonly string[]): void {
  const ids = JSON.stringify(fileIds);
  db.run(
    'DELETE FROM announcement_files WHERE announcement_id = ? AND id NOT IN (SELECT value FROM json_each(?))',
    announcementId,
    ids,
  );
  db.run(
    `UPDATE announcement_files SET announcement_id = ?, position = wanted.key, touched_at = ?
     FROM json_each(?) AS wanted WHERE wanted.value = announcement_files.id`,
    announcementId,
    nextTime(),
    ids,
  );
}

/** The record that recipients get, also as a copy in their messages. */
export const publicRecord = (db: Database, { id, body, status }: StoredAnnouncement): Announcement => ({
  id,
  body,
  attachments: findAnnouncementFiles(db, 'announcement_id = ? ORDER BY position', id).map(
    ({ record }, index) => attachmentOf(record, index),
  ),
  status,
});

/** The record for people who write announcements. */
export function fullRecord(context: ServiceContext, announcement: StoredAnnouncement): Announcement {
  const author = userById(context, announcement.createdBy);
  return {
    ...publicRecord(context.db, announcement),
    name: announcement.name,
    sendToPrimaryUsersOnly: announcement.isForPrimaryUsers,
    createdDateTime: announcement.createdAt,
    ...(announcement.publishedAt && { publishedDateTime: announcement.publishedAt }),
    ...(author && {
      createdByUser: {
        id: author.id,
        fullName: author.fullName,
        email: author.email,
        photoUrl: author.photoUrl,
        photoVersion: author.photoVersion,
        avatarColor: author.avatarColor,
      },
    }),
  };
}
