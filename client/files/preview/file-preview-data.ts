import { Signal } from '@angular/core';

/** An entry of the previewer's list. The same file can be in several entries. */
export interface PreviewEntry {
  readonly key: string;
  readonly fileId: string;
}

/** A list of files that is loaded in pages while the previewer steps through it. */
export interface PreviewSequence {
  readonly items: Signal<readonly PreviewEntry[]>;
  readonly hasMore: Signal<boolean>;
  readonly isLoadingMore: Signal<boolean>;
  /** Resolves when the next page is loaded. */
  readonly loadMore: () => Promise<void>;
  /** Makes sure that the file of the entry is registered with the files facade. */
  readonly prepare: (key: string) => Promise<void>;
}

/** The data of the previewer. */
export interface FilePreviewData {
  readonly startingFileId: string;
  /** The key of the first entry; the file id by default. */
  readonly startingKey?: string;
  /** The files to step through. Without it they are those of `fileIds`, or the first file alone. */
  readonly sequence?: PreviewSequence;
  readonly fileIds?: Signal<readonly string[]>;
}
