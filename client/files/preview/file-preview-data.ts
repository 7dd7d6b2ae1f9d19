import { Signal } from '@angular/core';

/** A place in the list: one file can stand in several. */
export interface PreviewEntry {
  readonly key: string;
  readonly fileId: string;
}

/** A list of files that grows while somebody steps through it. */
export interface PreviewSequence {
  readonly items: Signal<readonly PreviewEntry[]>;
  readonly hasMore: Signal<boolean>;
  readonly isLoadingMore: Signal<boolean>;
  /** Ends when the next page is there. */
  readonly loadMore: () => Promise<void>;
  /** Makes sure that the file of an entry is registered. */
  readonly prepare: (key: string) => Promise<void>;
}

/** What the previewer opens with. Whoever opens it has started to load the first file. */
export interface FilePreviewData {
  readonly startingFileId: string;
  /** The file's id, unless the entry has a key of its own. */
  readonly startingKey?: string;
  /** The files to step through; without it those of the message, or the one file alone. */
  readonly sequence?: PreviewSequence;
  readonly messageId?: string;
}
