import { FastifyRequest } from 'fastify';
import { randomUUID } from 'node:crypto';

import { kindOf, typeOf } from '@common/files/file-types';
import { measurePicture, picturesOf } from '@common/files/picture-size';
import type { ChatFile } from '@common/protocol/chat-records';

import { nextTime } from '../chat/clock';
import { inBackground } from '../core/background';
import { ServiceContext } from '../core/context';
import { Call } from '../core/endpoints';
import { isCount, isText, readFields, required } from '../core/fields';
import { badRequest } from '../core/http-error';
import { Work, ownWork } from '../core/work';
import { dropChunks, isWhole, saveChunk } from './contents';
import { readableName } from './readable-name';
import { isFileName, readChunk } from './transfer';
import './views/file-views';

const LARGEST_FILE = 200 * 1024 * 1024;
/** An upload fails after this time without a new piece. */
const PATIENCE_MS = 10 * 60_000;
/** How long a file may wait for the message that it was uploaded for. Drafts can be old. */
const UNUSED_MS = 30 * 24 * 60 * 60_000;
const CHECK_MS = 60_000;

/** A file with the content that lies under its id. */
export interface UploadedFile {
  readonly totalSize: number;
  readonly record: ChatFile;
}

/** Keeps the files of one kind of place, and tells whoever may know of them. */
export interface FileShelf<File extends UploadedFile> {
  /** `where` can name the columns `id`, `record` and `touched_at`, the time of the last piece. */
  find(where: string, ...values: string[]): readonly File[];
  save(file: File, changes: Partial<ChatFile>): ChatFile;
  /** Notes that another piece has come. */
  touch(fileId: string): void;
  /** Tells that the upload is over. The record says whether it has succeeded. */
  tellEnd(work: Work, file: File, record: ChatFile): void;
  tellPreview(work: Work, file: File, record: ChatFile): void;
  /** Removes what nobody has used since. */
  dropUnused(before: string): void;
}

/** The record of a file whose pieces a client is about to send. */
export function announcedFile({ body, caller }: Pick<Call, 'body' | 'caller'>): ChatFile {
  const fields = readFields(body, {
    fileName: isFileName,
    totalSize: isCount,
    mimeType: isText,
    width: isCount,
    height: isCount,
  });
  const fileName = readableName(required(fields.fileName, 'fileName'));
  const fileSize = required(fields.totalSize, 'totalSize');
  if (fileSize > LARGEST_FILE) {
    throw badRequest('A file has at most 200 MB.');
  }
  const { width, height } = fields;
  return {
    ...(width && height && kindOf(fileName) === 'picture' && picturesOf(width, height)),
    id: randomUUID(),
    fileName,
    fileSize,
    mimeType: typeOf(fileName, fields.mimeType),
    uploadedById: caller.userId,
    uploadStatus: 'InProgress',
    previewStatus: 'None',
    hasThumbnail: false,
    createdDateTime: nextTime(),
  };
}

/** Completes uploads, and ends those whose client has gone. */
export class Uploads<File extends UploadedFile> {
  /** When the last bytes of an unfinished piece arrived, by file id. */
  private readonly arriving = new Map<string, number>();
  private readonly completing = new Set<string>();
  private readonly timer: NodeJS.Timeout;

  constructor(
    private readonly context: ServiceContext,
    private readonly shelf: FileShelf<File>,
  ) {
    this.timer = setInterval(() => void inBackground(() => this.clearUp()), CHECK_MS).unref();
    this.clearUp();
    this.takeUp();
  }

  stop(): void {
    clearInterval(this.timer);
  }

  /** Takes one piece of a file. `running` gives the file, or throws when its upload is over or somebody else's. */
  async take(request: FastifyRequest, running: () => File): Promise<void> {
    const { db } = this.context;
    const fileId = running().record.id;
    // Keeps the upload alive while a piece is arriving, which takes many minutes on a slow line.
    const onBytes = () => void this.arriving.set(fileId, Date.now());
    const { position, content } = await readChunk(request, LARGEST_FILE, onBytes);
    db.transaction(() => {
      // Asked again, since the upload can have ended while the bytes were on their way.
      const file = running();
      saveChunk(db, fileId, position, content);
      this.shelf.touch(fileId);
      if (position === 0 && kindOf(file.record.fileName) === 'picture') {
        // So a message that is sent before the upload ends already reserves the right space for the picture.
        this.shelf.save(file, measurePicture(content));
      }
    });
  }

  isCompleting(fileId: string): boolean {
    return this.completing.has(fileId);
  }

  /** Called when no more pieces will come. Returns whether the file is complete; otherwise the upload has failed. */
  close(work: Work, file: File): boolean {
    const { db, views } = work.context;
    if (!this.hasArrived(file)) {
      dropChunks(db, file.record.id);
      this.end(work, file, { uploadStatus: 'InError' });
      return false;
    }
    if (views.has(file.record)) {
      // Not awaited: making the thumbnail takes longer than the request may.
      void inBackground(() => this.complete(file.record));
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
    const fields = await this.context.views.convert(converted);
    this.change(converted.id, (work, file) =>
      // Also after a failed conversion, since clients show a loader until the status is `Ready`.
      this.shelf.tellPreview(work, file, this.shelf.save(file, { ...fields, previewStatus: 'Ready' })),
    );
  }

  private change(fileId: string, change: (work: Work, file: File) => void): void {
    if (this.context.views.isStopped) {
      return;
    }
    this.context.db.transaction(() => {
      const [file] = this.shelf.find('id = ?', fileId);
      if (file) {
        change(ownWork(this.context), file);
      }
    });
  }

  private end(work: Work, file: File, changes: Partial<ChatFile>): void {
    this.shelf.tellEnd(work, file, this.shelf.save(file, changes));
  }

  private hasArrived({ record, totalSize }: File): boolean {
    return isWhole(this.context.db, record.id, totalSize);
  }

  /** Continues the work that was unfinished when the service last stopped. */
  private takeUp(): void {
    this.shelf
      .find(`record ->> 'uploadStatus' = 'InProgress'`)
      .filter((file) => this.hasArrived(file))
      .forEach(({ record }) => void inBackground(() => this.complete(record)));
    this.shelf
      .find(`record ->> 'previewStatus' = 'Processing'`)
      .forEach(({ record }) => void inBackground(() => this.convert(record)));
  }

  private clearUp(): void {
    const now = Date.now();
    const silentSince = now - PATIENCE_MS;
    this.arriving.forEach((time, fileId) => time < silentSince && this.arriving.delete(fileId));
    this.shelf
      .find(
        `touched_at < ? AND record ->> 'uploadStatus' = 'InProgress'`,
        new Date(silentSince).toISOString(),
      )
      .filter(({ record }) => !this.arriving.has(record.id))
      .forEach(({ record }) => this.change(record.id, (work, file) => void this.close(work, file)));
    this.shelf.dropUnused(new Date(now - UNUSED_MS).toISOString());
  }
}
