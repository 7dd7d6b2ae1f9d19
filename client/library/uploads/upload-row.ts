import { FileUtils } from '@client/core/files/file-utils';

/** `Processing`: everything is sent, and the service looks at it. `Conflict`: the person has to choose. */
export type LibraryUploadStatus = 'Uploading' | 'Processing' | 'Completed' | 'Failed' | 'Conflict';
export type LibraryUploadError = 'FileTooLarge' | 'FileTypeNotAllowed' | 'Network';

/** One file on its way into a folder. */
export interface LibraryUploadRow {
  readonly localId: string;
  /** Null for the root. */
  readonly folderId: string | null;
  readonly fileName: string;
  readonly fileSize: number;
  /** Whether it becomes a new version of a file with the same name. */
  readonly mode: 'New' | 'Replace';
  /** From 0 to 1. */
  readonly progress: number;
  readonly status: LibraryUploadStatus;
  readonly error?: LibraryUploadError;
  readonly uploadId?: string;
  readonly fileId?: string;
}

export type LibraryConflictChoice = 'Replace' | 'KeepBoth' | 'Skip';

/** A name that is taken in the folder. */
export interface LibraryUploadConflict {
  readonly localId: string;
  readonly fileName: string;
  /** The name of the file if both are kept. */
  readonly suggestedName: string;
  /** How many messages link to the file that has the name. */
  readonly linkedCopyCount?: number;
  /** Whether a folder has the name, which no file can replace. */
  readonly isFolder?: boolean;
}

export function uploadFailureText({ error, fileSize }: Pick<LibraryUploadRow, 'error' | 'fileSize'>): string {
  switch (error) {
    case 'FileTooLarge':
      return `Files must be 50 MB or smaller. This one is ${FileUtils.formatFileSize(fileSize)}.`;
    case 'FileTypeNotAllowed':
      return "This file type isn't allowed in the Org Library.";
    default:
      return 'Upload failed. Check your connection and try again.';
  }
}
