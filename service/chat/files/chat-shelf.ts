import { ServiceContext } from '../../core/context';
import { Work, tellUsers } from '../../core/work';
import { FileShelf } from '../../files/uploads';
import { memberIdsOf } from '../members/members';
import { StoredFile, findFiles, noteNewPiece, saveRecord } from './chat-file';

/** Who may know of a file: only its uploader until it is in a message, then everybody who reads that chat. */
function readersOf({ context }: Work, { chatId, messageId, uploadedBy }: StoredFile): string[] {
  const chat = context.db.get<{ members_id: string }>('SELECT members_id FROM chats WHERE id = ?', chatId);
  return messageId && chat ? memberIdsOf(context, chat.members_id) : [uploadedBy];
}

/** The files of chats, for the code that completes uploads. */
export const chatShelf = ({ db }: ServiceContext): FileShelf<StoredFile> => ({
  find: (where, ...values) => findFiles(db, where, ...values),
  save: (file, changes) => saveRecord(db, file, changes),
  touch: (fileId) => noteNewPiece(db, fileId),
  tellEnd: (work, file, chatFile) => {
    const about = { chatId: file.chatId, chatFileId: chatFile.id };
    tellUsers(
      work,
      readersOf(work, file),
      chatFile.uploadStatus === 'Completed'
        ? { type: 'FileUploadCompleted', ...about, chatFile }
        : { type: 'FileUploadError', ...about },
    );
  },
  tellPreview: (work, file, chatFile) =>
    tellUsers(work, readersOf(work, file), {
      type: 'FilePreviewStatusUpdated',
      chatFileId: chatFile.id,
      previewStatus: 'Ready',
      chatFile,
    }),
  dropUnused: (before) => {
    db.run('DELETE FROM chat_files WHERE touched_at < ? AND message_id IS NULL', before);
  },
});
