import { Service, signal } from '@angular/core';

import { UploadProgress } from '../records/file-records';

/**
 * The progress of all uploads. It has its own small file because the page needs it before any file is shown.
 */
@Service()
export class RunningUploads {
  private readonly uploads = signal<readonly UploadProgress[]>([]);
  readonly all = this.uploads.asReadonly();

  /** The uploads of one chat, the earliest first. */
  of(chatId: string): readonly UploadProgress[] {
    return this.uploads()
      .filter((upload) => upload.chatId === chatId)
      .sort((a, b) => a.index - b.index);
  }

  add(upload: UploadProgress): void {
    this.uploads.update((uploads) => [...uploads, upload]);
  }

  change(fileId: string, change: Partial<UploadProgress>): void {
    this.uploads.update((uploads) =>
      uploads.map((upload) => (upload.id === fileId ? { ...upload, ...change } : upload)),
    );
  }

  remove(fileId: string): void {
    this.uploads.update((uploads) => uploads.filter(({ id }) => id !== fileId));
  }

  clear(): void {
    this.uploads.set([]);
  }
}
