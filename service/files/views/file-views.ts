import { createWriteStream } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

import { Lanes } from '@common/async/lanes';
import { endingOf, kindOf } from '@common/files/file-types';
import type { ChatFile } from '@common/protocol/chat-records';

import { Database } from '../../core/database';
import { contentOf, hasContent } from '../contents';
import { LOOKS, drawFirstPage } from './look';
import { officePdf } from './office-pdf';
import { ViewKind, findView, saveView } from './stored-views';

/** A file whose content lies under this id. */
export type ViewedFile = Pick<ChatFile, 'id' | 'fileName'>;

/** Clears what was measured before: a picture that can't be read shows as a row without a thumbnail. */
const PLAIN: Partial<ChatFile> = {
  width: undefined,
  height: undefined,
  thumbnailWidth: undefined,
  thumbnailHeight: undefined,
};

declare module '../../core/context' {
  interface ServiceContext {
    readonly views: FileViews;
  }
}

/** Makes and keeps the thumbnails of files, and the PDFs that show Office documents. */
export class FileViews {
  private readonly ending = new AbortController();
  private readonly running = new Map<string, Promise<Partial<ChatFile>>>();
  private readonly looks = new Lanes(3);
  /** Only one at a time, since the pictures on a page can take much memory. */
  private readonly pages = new Lanes(1);
  /** Only one at a time, since each conversion starts a whole office suite. */
  private readonly conversions = new Lanes(1);

  constructor(private readonly db: Database) {}

  get isStopped(): boolean {
    return this.ending.signal.aborted;
  }

  async stop(): Promise<void> {
    this.ending.abort();
    await Promise.all(this.running.values());
  }

  /** Whether files of this kind have a thumbnail or a duration at all. */
  has(file: ViewedFile): boolean {
    return kindOf(file.fileName) !== 'other';
  }

  /** Makes the thumbnail of a file and returns what it found out: sizes, duration, preview status. */
  look(file: ViewedFile): Promise<Partial<ChatFile>> {
    const kind = kindOf(file.fileName);
    return this.once(file, kind === 'pdf' ? this.pages : this.looks, async (path) => {
      const { fields, thumbnail } = await LOOKS[kind](path, this.ending.signal);
      this.save(file.id, 'thumbnail', thumbnail);
      return fields;
    });
  }

  /** Makes the PDF of an Office document, and from that the thumbnail. */
  convert(file: ViewedFile): Promise<Partial<ChatFile>> {
    return this.once(file, this.conversions, async (path) => {
      const pdf = await officePdf(path, this.ending.signal);
      this.save(file.id, 'preview', pdf.content);
      const { fields, thumbnail } = await this.pages.run(() => drawFirstPage(pdf.path, this.ending.signal));
      this.save(file.id, 'thumbnail', thumbnail);
      return fields;
    });
  }

  /**
   * Makes the thumbnail now if the file was stored without one, as files of older versions and of the demo are. `keep`
   * then gets what was found out.
   */
  async thumbnailOf(
    file: ViewedFile,
    keep: (fields: Partial<ChatFile>) => void,
  ): Promise<Uint8Array | undefined> {
    if (findView(this.db, file.id, 'thumbnail') === undefined) {
      const fields = await this.look(file);
      if (!this.isStopped) {
        keep(fields);
      }
    }
    return this.isStopped ? undefined : (findView(this.db, file.id, 'thumbnail') ?? undefined);
  }

  private save(contentId: string, kind: ViewKind, content: Uint8Array | undefined): void {
    // The file may have been removed while its thumbnail was made.
    if (!this.isStopped && hasContent(this.db, contentId)) {
      saveView(this.db, contentId, kind, content ?? null);
    }
  }

  /** Shares the work when the same file is asked for twice. After a failure the file stays a plain download. */
  private once(
    file: ViewedFile,
    lanes: Lanes,
    make: (path: string) => Promise<Partial<ChatFile>>,
  ): Promise<Partial<ChatFile>> {
    let work = this.running.get(file.id);
    if (!work) {
      work = lanes
        .run(() => this.onDisk(file, make))
        .catch(() => {
          this.save(file.id, 'thumbnail', undefined);
          return PLAIN;
        })
        .finally(() => this.running.delete(file.id));
      this.running.set(file.id, work);
    }
    return work;
  }

  /** Copies a file to the disk for the programs that read it. The copy never has the name that the uploader chose. */
  private async onDisk<T>(file: ViewedFile, work: (path: string) => Promise<T>): Promise<T> {
    if (!hasContent(this.db, file.id)) {
      throw new Error('The file has been removed.');
    }
    const folder = await mkdtemp(join(tmpdir(), 'halvio-file-'));
    try {
      const path = join(folder, `file.${endingOf(file.fileName) ?? 'bin'}`);
      await pipeline(Readable.from(contentOf(this.db, file.id)), createWriteStream(path));
      return await work(path);
    } finally {
      await rm(folder, { recursive: true, force: true });
    }
  }
}
