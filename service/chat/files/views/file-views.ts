import { createWriteStream } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

import type { ChatFile } from '@client/core/records/chat-records';

import { ServiceContext } from '../../../core/context';
import { Lanes } from '../../../core/lanes';
import { contentOf, fileById, saveRecord } from '../chat-file';
import { endingOf, kindOf } from '../file-kind';
import { LOOKS, drawFirstPage } from './look';
import { officePdf } from './office-pdf';
import { ViewKind, findView, saveView } from './stored-views';

/** Clears what was measured before: a picture that can't be read shows as a row without a thumbnail. */
const PLAIN: Partial<ChatFile> = {
  width: undefined,
  height: undefined,
  thumbnailWidth: undefined,
  thumbnailHeight: undefined,
};

/** Makes and keeps the thumbnails of files, and the PDFs that show Office documents. */
export class FileViews {
  private readonly ending = new AbortController();
  private readonly running = new Map<string, Promise<Partial<ChatFile>>>();
  private readonly looks = new Lanes(3);
  /** Only one at a time, since each conversion starts a whole office suite. */
  private readonly conversions = new Lanes(1);

  constructor(private readonly context: ServiceContext) {}

  get isStopped(): boolean {
    return this.ending.signal.aborted;
  }

  async stop(): Promise<void> {
    this.ending.abort();
    await Promise.all(this.running.values());
  }

  /** Whether files of this kind have a thumbnail or a duration at all. */
  has(file: ChatFile): boolean {
    return kindOf(file) !== 'other';
  }

  /** Makes the thumbnail of a file and returns what it found out: sizes, duration, preview status. */
  look(fileId: string): Promise<Partial<ChatFile>> {
    return this.once(fileId, this.looks, async (file, path) => {
      const { fields, thumbnail } = await LOOKS[kindOf(file)](path, this.ending.signal);
      this.save(fileId, 'thumbnail', thumbnail);
      return fields;
    });
  }

  /** Makes the PDF of an Office document, and from that the thumbnail. */
  convert(fileId: string): Promise<Partial<ChatFile>> {
    return this.once(fileId, this.conversions, async (_file, path) => {
      const pdf = await officePdf(path, this.ending.signal);
      this.save(fileId, 'preview', pdf.content);
      const { fields, thumbnail } = await drawFirstPage(pdf.path, this.ending.signal);
      this.save(fileId, 'thumbnail', thumbnail);
      return fields;
    });
  }

  /** Makes the thumbnail now if the file was stored without one, as files of older versions and of the demo are. */
  async thumbnailOf(fileId: string): Promise<Uint8Array | undefined> {
    if (findView(this.context.db, fileId, 'thumbnail') === undefined) {
      const fields = await this.look(fileId);
      const file = this.isStopped ? undefined : fileById(this.context.db, fileId);
      if (file) {
        saveRecord(this.context.db, file, { ...fields, previewStatus: file.record.previewStatus });
      }
    }
    return this.isStopped ? undefined : (findView(this.context.db, fileId, 'thumbnail') ?? undefined);
  }

  private save(fileId: string, kind: ViewKind, content: Uint8Array | undefined): void {
    // The file may have been removed while its thumbnail was made.
    if (!this.isStopped && fileById(this.context.db, fileId)) {
      saveView(this.context.db, fileId, kind, content ?? null);
    }
  }

  /** Shares the work when the same file is asked for twice. After a failure the file stays a plain download. */
  private once(
    fileId: string,
    lanes: Lanes,
    make: (file: ChatFile, path: string) => Promise<Partial<ChatFile>>,
  ): Promise<Partial<ChatFile>> {
    let work = this.running.get(fileId);
    if (!work) {
      work = lanes
        .run(() => this.onDisk(fileId, make))
        .catch(() => {
          this.save(fileId, 'thumbnail', undefined);
          return PLAIN;
        })
        .finally(() => this.running.delete(fileId));
      this.running.set(fileId, work);
    }
    return work;
  }

  /** Copies a file to the disk for the programs that read it. The copy never has the name that the uploader chose. */
  private async onDisk<T>(fileId: string, work: (file: ChatFile, path: string) => Promise<T>): Promise<T> {
    const file = fileById(this.context.db, fileId)?.record;
    if (!file) {
      throw new Error('The file has been removed.');
    }
    const folder = await mkdtemp(join(tmpdir(), 'halvio-file-'));
    try {
      const path = join(folder, `file.${endingOf(file) ?? 'bin'}`);
      await pipeline(Readable.from(contentOf(this.context.db, fileId)), createWriteStream(path));
      return await work(file, path);
    } finally {
      await rm(folder, { recursive: true, force: true });
    }
  }
}
