import type { ChatFile, ChatMessage, MessageAttachment } from '@common/protocol/chat-records';

import { Database } from '../../core/database';
import { badRequest, found } from '../../core/http-error';
import { addContent } from '../../files/contents';
import { nextTime } from '../clock';
import { findMessages, saveMessage } from '../messages/message';

export interface StoredFile {
  readonly chatId: string;
  readonly uploadedBy: string;
  readonly totalSize: number;
  /** The message that the file is attached to. */
  readonly messageId: string | null;
  readonly record: ChatFile;
}

interface FileRow {
  readonly chat_id: string;
  readonly uploaded_by: string;
  readonly total_size: number;
  readonly message_id: string | null;
  readonly record: string;
}

const toFile = (row: FileRow): StoredFile => ({
  chatId: row.chat_id,
  uploadedBy: row.uploaded_by,
  totalSize: row.total_size,
  messageId: row.message_id,
  record: JSON.parse(row.record),
});

export function findFiles(db: Database, where: string, ...values: string[]): StoredFile[] {
  return db.all<FileRow>(`SELECT * FROM chat_files WHERE ${where}`, ...values).map(toFile);
}

export const fileById = (db: Database, fileId: string): StoredFile | undefined =>
  findFiles(db, 'id = ?', fileId)[0];

/** Links to the library aren't files of the chat. */
export const requireFile = (db: Database, chatId: string, fileId: string): StoredFile =>
  found(
    findFiles(db, 'id = ? AND chat_id = ? AND library_file_id IS NULL', fileId, chatId)[0],
    'There is no such file.',
  );

/** A file of the chat, also one of an announcement that a message shows. */
export const requireShownFile = (db: Database, chatId: string, fileId: string): StoredFile =>
  found(
    db
      .all<FileRow>(
        'SELECT * FROM shown_files WHERE id = ? AND chat_id = ? AND library_file_id IS NULL',
        fileId,
        chatId,
      )
      .map(toFile)[0],
    'There is no such file.',
  );

export function insertFile(db: Database, chatId: string, record: ChatFile): void {
  addContent(db, record.id);
  db.run(
    `INSERT INTO chat_files (id, chat_id, uploaded_by, total_size, touched_at, record)
     VALUES (?, ?, ?, ?, ?, ?)`,
    record.id,
    chatId,
    record.uploadedById ?? '',
    record.fileSize ?? 0,
    record.uploadStatus === 'InProgress' ? nextTime() : null,
    JSON.stringify(record),
  );
}

/** Changes the record of a file, and the copy of it in the message that the file is attached to. */
export function saveRecord(db: Database, file: StoredFile, changes: Partial<ChatFile>): ChatFile {
  const record = { ...file.record, ...changes };
  const isWaiting = record.uploadStatus === 'InProgress' || !file.messageId;
  db.run(
    'UPDATE chat_files SET record = ?, touched_at = iif(?, touched_at, NULL) WHERE id = ?',
    JSON.stringify(record),
    Number(isWaiting),
    record.id,
  );
  const [message] = file.messageId ? findMessages(db, 'id = ?', file.messageId) : [];
  if (message) {
    const update = (attachment: MessageAttachment) =>
      attachment.chatFileId === record.id ? { ...attachment, ...changes } : attachment;
    saveMessage(db, { ...message, attachments: message.attachments?.map(update) });
  }
  return record;
}

export function noteNewPiece(db: Database, fileId: string): void {
  db.run('UPDATE chat_files SET touched_at = ? WHERE id = ?', nextTime(), fileId);
}

export const attachmentOf = ({ id, ...file }: ChatFile, displayOrder: number): MessageAttachment => ({
  ...file,
  chatFileId: id,
  displayOrder,
});

/** The files that a new message is to carry: its author's own, uploaded here and not in use yet. */
export function filesToAttach(
  db: Database,
  chatId: string,
  userId: string,
  fileIds: readonly string[],
): readonly ChatFile[] {
  return [...new Set(fileIds)].map((id) => {
    const file = requireFile(db, chatId, id);
    if (file.uploadedBy !== userId || file.messageId) {
      throw badRequest('This file can’t be attached.');
    }
    return file.record;
  });
}

export function listFiles(db: Database, { id, createdDateTime, fileIds = [] }: ChatMessage): void {
  fileIds.forEach((fileId, position) =>
    db.run(
      `UPDATE chat_files SET message_id = ?, listed_at = ?,
         touched_at = iif(record ->> 'uploadStatus' = 'InProgress', touched_at, NULL) WHERE id = ?`,
      id,
      // Lists run from new to old; counting down keeps the files of one message in their own order.
      `${createdDateTime} ${999 - position}`,
      fileId,
    ),
  );
}
