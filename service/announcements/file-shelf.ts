/*
 * Adapts the files of announcements to the shelf that the shared upload code works with, so that
 * it can find, save and report them without knowing their table. A saved change goes into the row
 * first and then to the announcement that shows the file, if there is one.
 */
import type { ChatFile } from '@common/protocol/chat-records';

import { nextTime } from '../chat/clock';
import { ServiceContext } from '../core/context';
import { FileShelf } from '../files/uploads';
import { AnnouncementFile, findAnnouncementFiles, findAnnouncements } from './announcement';
import { changeCopies } from './copies';
import { tellOfFile } from './telling';

/** The files of announcements, for the code that completes uploads. */
export const announcementShelf = ({ db }: ServiceContext): FileShelf<AnnouncementFile> => ({
  find: (where, ...values) => findAnnouncementFiles(db, where, ...values),
  save: ({ record, announcementId }, changes) => {
    const changed: ChatFile = { ...record, ...changes };
    db.run('UPDATE announcement_files SET record = ? WHERE id = ?', JSON.stringify(changed), record.id);
    // The id is a primary key, so this finds one announcement or none. It follows the UPDATE, so
    // that whatever reads the table from here on sees the new record.
    findAnnouncements(db, 'id = ?', announcementId ?? '').forEach((announcement) =>
      changeCopies(db, announcement),
    );
    return changed;
  },
  touch: (fileId) => {
    db.run('UPDATE announcement_files SET touched_at = ? WHERE id = ?', nextTime(), fileId);
  },
  tellEnd: (work, file, announcementFile) => {
    const announcementFileId = announcementFile.id;
    tellOfFile(
      work,
      file,
      announcementFile.uploadStatus === 'Completed'
        ? { type: 'AnnouncementFileUploadCompleted', announcementFileId, announcementFile }
        : { type: 'AnnouncementFileUploadError', announcementFileId },
    );
  },
  tellPreview: (work, file, { id }) =>
    tellOfFile(work, file, {
      type: 'AnnouncementFilePreviewStatusUpdated',
      announcementFileId: id,
      previewStatus: 'Ready',
    }),
  dropUnused: (before) => {
    // Both conditions have to hold. An attached file stays however old it is, and so does a row
    // whose touched_at is NULL, since that comparison isn't true.
    db.run('DELETE FROM announcement_files WHERE touched_at < ? AND announcement_id IS NULL', before);
  },
});
