import { imageSize } from 'image-size';

import type { ChatFile, ChatMessage, MessageAttachment } from '@client/core/records/chat-records';

import { Database } from '../../core/database';
import { badRequest, found } from '../../core/http-error';

export interface StoredFile {
  readonly chatId: string;
  readonly uploadedBy: string;
  readonly totalSize: number;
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

export function requireFile(db: Database, chatId: string, fileId: string): StoredFile {
  const row = found(
    db.get<FileRow>('SELECT * FROM chat_files WHERE id = ? AND chat_id = ?', fileId, chatId),
    'There is no such file.',
  );
  return toFile(row);
}

export function insertFile(db: Database, chatId: string, record: ChatFile): void {
  db.run(
    'INSERT INTO chat_files (id, chat_id, uploaded_by, total_size, record) VALUES (?, ?, ?, ?, ?)',
    record.id,
    chatId,
    record.uploadedById ?? '',
    record.fileSize ?? 0,
    JSON.stringify(record),
  );
}

/** A piece that arrives again takes the place of the first. */
export function saveChunk(db: Database, fileId: string, position: number, content: Uint8Array): void {
  db.run(
    'INSERT OR REPLACE INTO chat_file_chunks (file_id, position, content) VALUES (?, ?, ?)',
    fileId,
    position,
    content,
  );
}

export function* contentOf(db: Database, fileId: string): Generator<Uint8Array> {
  for (let position = 0; ; position++) {
    const chunk = db.get<{ content: Uint8Array }>(
      'SELECT content FROM chat_file_chunks WHERE file_id = ? AND position = ?',
      fileId,
      position,
    );
    if (!chunk) {
      return;
    }
    yield chunk.content;
  }
}

/** Pixels on each side of the square that thumbnails fit into. Browsers scale the picture itself. */
const THUMBNAIL = 480;

/** Ends an upload. It is complete if all its pieces are there; a picture then gets its measures. */
export function closeUpload(db: Database, { record, totalSize }: StoredFile): ChatFile {
  const pieces = db.get<{ size: number; count: number; last: number }>(
    `SELECT coalesce(sum(length(content)), 0) AS size, count(*) AS count, coalesce(max(position), -1) AS last
     FROM chat_file_chunks WHERE file_id = ?`,
    record.id,
  );
  const isWhole = pieces?.size === totalSize && pieces.count === pieces.last + 1;
  const file: ChatFile = isWhole
    ? {
        ...record,
        ...pictureFields(db, record),
        uploadStatus: 'Completed',
        previewStatus: record.mimeType === 'application/pdf' ? 'Ready' : 'None',
      }
    : { ...record, uploadStatus: 'InError' };
  db.run('UPDATE chat_files SET record = ? WHERE id = ?', JSON.stringify(file), file.id);
  return file;
}

function pictureFields(db: Database, { id, mimeType = '' }: ChatFile): Partial<ChatFile> {
  const { value: start } = contentOf(db, id).next();
  if (!mimeType.startsWith('image/') || !start) {
    return {};
  }
  try {
    const size = imageSize(start);
    // Cameras store many pictures lying on their side.
    const isTurned = (size.orientation ?? 1) > 4;
    const [width, height] = isTurned ? [size.height, size.width] : [size.width, size.height];
    const scale = Math.min(1, THUMBNAIL / Math.max(width, height));
    return {
      width,
      height,
      hasThumbnail: true,
      thumbnailWidth: Math.round(width * scale),
      thumbnailHeight: Math.round(height * scale),
    };
  } catch {
    // The file claims to be a picture but isn't one that can be read.
    return {};
  }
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
      'UPDATE chat_files SET message_id = ?, listed_at = ? WHERE id = ?',
      id,
      // Lists run from new to old; counting down keeps the files of one message in their own order.
      `${createdDateTime} ${999 - position}`,
      fileId,
    ),
  );
}
