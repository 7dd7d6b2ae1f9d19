import type { ChatFile } from '@client/core/records/chat-records';

import { ServiceContext } from '../../core/context';
import { Database } from '../../core/database';
import { Work, ownWork, tellUsers } from '../../core/work';
import { dropChunks, isWhole } from '../../files/contents';
import '../../files/views/file-views';
import { memberIdsOf } from '../members/members';
import { StoredFile, fileById, findFiles, saveRecord } from './chat-file';

/** An upload fails after this time without a new piece. */
const PATIENCE_MS = 10 * 60_000;
/** How long a file may wait for a message. Drafts can be old. */
const UNUSED_MS = 30 * 24 * 60 * 60_000;
const CHECK_MS = 60_000;

/** Who may know of a file: only its uploader until it is in a message, then everybody who reads that chat. */
function readersOf({ context }: Work, { chatId, messageId, uploadedBy }: StoredFile): string[] {
  const chat = context.db.get<{ members_id: string }>('SELECT members_id FROM chats WHERE id = ?', chatId);
  return messageId && chat ? memberIdsOf(context, chat.members_id) : [uploadedBy];
}

const hasArrived = (db: Database, { record, totalSize }: StoredFile) => isWhole(db, record.id, totalSize);

/** Completes uploads, and ends those whose client has gone. */
export class Uploads {
  /** When the last bytes of an unfinished piece arrived, by file id. */
  private readonly arriving = new Map<string, number>();
  private readonly completing = new Set<string>();
  private readonly timer: NodeJS.Timeout;

  constructor(private readonly context: ServiceContext) {
    this.timer = setInterval(() => this.clearUp(), CHECK_MS).unref();
    this.clearUp();
    this.takeUp();
  }

  stop(): void {
    clearInterval(this.timer);
  }

  /** Keeps an upload alive while a piece is arriving, which takes many minutes on a slow line. */
  onBytes(fileId: string): void {
    this.arriving.set(fileId, Date.now());
  }

  isCompleting(fileId: string): boolean {
    return this.completing.has(fileId);
  }

  /** Called when no more pieces will come. Returns whether the file is complete; otherwise the upload has failed. */
  close(work: Work, file: StoredFile): boolean {
    const { db, views } = work.context;
    if (!hasArrived(db, file)) {
      dropChunks(db, file.record.id);
      this.end(work, file, { uploadStatus: 'InError' });
      return false;
    }
    if (views.has(file.record)) {
      // Not awaited: making the thumbnail takes longer than the request may.
      void this.complete(file.record);
    } else {
      this.end(work, file, { uploadStatus: 'Completed' });
    }
    return true;
  }

  /** Makes the thumbnail before it tells clients, so that they show the file in its final size at once. */
  private async complete(file: ChatFile): Promise<void> {
    const fileId = file.id;
    if (this.completing.has(fileId)) {
      return;
    }
    this.completing.add(fileId);
    const fields = await this.context.views.look(file);
    this.completing.delete(fileId);
    this.change(fileId, (work, file) => this.end(work, file, { ...fields, uploadStatus: 'Completed' }));
    if (fields.previewStatus === 'Processing') {
      await this.convert(file);
    }
  }

  private async convert(converted: ChatFile): Promise<void> {
    const fileId = converted.id;
    const fields = await this.context.views.convert(converted);
    this.change(fileId, (work, file) => {
      // Also after a failed conversion, since clients show a loader until the status is `Ready`.
      const chatFile = saveRecord(work.context.db, file, { ...fields, previewStatus: 'Ready' });
      tellUsers(work, readersOf(work, file), {
        type: 'FilePreviewStatusUpdated',
        chatFileId: fileId,
        previewStatus: 'Ready',
        chatFile,
      });
    });
  }

  private change(fileId: string, change: (work: Work, file: StoredFile) => void): void {
    if (this.context.views.isStopped) {
      return;
    }
    const { db } = this.context;
    db.transaction(() => {
      const file = fileById(db, fileId);
      if (file) {
        change(ownWork(this.context), file);
      }
    });
  }

  private end(work: Work, file: StoredFile, changes: Partial<ChatFile>): void {
    const { chatId } = file;
    const chatFile = saveRecord(work.context.db, file, changes);
    const chatFileId = chatFile.id;
    tellUsers(
      work,
      readersOf(work, file),
      chatFile.uploadStatus === 'Completed'
        ? { type: 'FileUploadCompleted', chatId, chatFileId, chatFile }
        : { type: 'FileUploadError', chatId, chatFileId },
    );
  }

  /** Continues the work that was unfinished when the service last stopped. */
  private takeUp(): void {
    const { db } = this.context;
    findFiles(db, `record ->> 'uploadStatus' = 'InProgress'`)
      .filter((file) => hasArrived(db, file))
      .forEach(({ record }) => void this.complete(record));
    findFiles(db, `record ->> 'previewStatus' = 'Processing'`).forEach(
      ({ record }) => void this.convert(record),
    );
  }

  private clearUp(): void {
    const { db } = this.context;
    const now = Date.now();
    const silentSince = now - PATIENCE_MS;
    this.arriving.forEach((time, fileId) => time < silentSince && this.arriving.delete(fileId));
    findFiles(
      db,
      `touched_at < ? AND record ->> 'uploadStatus' = 'InProgress'`,
      new Date(silentSince).toISOString(),
    )
      .filter(({ record }) => !this.arriving.has(record.id))
      .forEach(({ record }) => this.change(record.id, (work, file) => this.close(work, file)));
    db.run(
      'DELETE FROM chat_files WHERE touched_at < ? AND message_id IS NULL',
      new Date(now - UNUSED_MS).toISOString(),
    );
  }
}
