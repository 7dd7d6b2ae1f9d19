import { randomUUID } from 'node:crypto';

import type { ChatFile, ChatMessage, MessageAttachment } from '@common/protocol/chat-records';

import { Database } from '../../core/database';
import { saveMessage } from '../messages/message';

/** Everybody in the chat gets the same message, so it says nothing of the file, whose folder may be closed to some. */
const NOTHING_KNOWN: Omit<ChatFile, 'id'> = {
  fileName: '',
  uploadStatus: 'Completed',
  previewStatus: 'None',
  hasThumbnail: false,
};

/** Attachments that link to files of the org's library. Their places in the message follow those of its own files. */
export const linkedAttachments = (
  libraryFileIds: readonly string[],
  firstPlace: number,
): readonly MessageAttachment[] =>
  libraryFileIds.map((libraryFileId, index) => ({
    ...NOTHING_KNOWN,
    chatFileId: randomUUID(),
    libraryFileId,
    displayOrder: firstPlace + index,
  }));

/** Enters the links of a new message into the lists of files. */
export function listLinks(
  db: Database,
  { id, chatId, userId = '', createdDateTime, attachments = [] }: ChatMessage,
): void {
  for (const { chatFileId, libraryFileId, displayOrder = 0 } of attachments) {
    if (libraryFileId) {
      db.run(
        `INSERT INTO chat_files (id, chat_id, uploaded_by, total_size, message_id, listed_at, record, library_file_id)
         VALUES (?, ?, ?, 0, ?, ?, ?, ?)`,
        chatFileId,
        chatId,
        userId,
        id,
        `${createdDateTime} ${999 - displayOrder}`,
        JSON.stringify({ ...NOTHING_KNOWN, id: chatFileId }),
        libraryFileId,
      );
    }
  }
}

/** Turns a file of a message into a link, since the library has taken it over. */
export function linkToLibrary(
  db: Database,
  message: ChatMessage,
  chatFileId: string,
  libraryFileId: string,
): void {
  db.run(
    'UPDATE chat_files SET record = ?, library_file_id = ? WHERE id = ?',
    JSON.stringify({ ...NOTHING_KNOWN, id: chatFileId }),
    libraryFileId,
    chatFileId,
  );
  saveMessage(db, {
    ...message,
    fileIds: message.fileIds?.filter((id) => id !== chatFileId),
    attachments: message.attachments?.map((attachment) =>
      attachment.chatFileId === chatFileId
        ? { ...NOTHING_KNOWN, chatFileId, libraryFileId, displayOrder: attachment.displayOrder }
        : attachment,
    ),
  });
}
