import { TextOf, textEnum } from '../utils/text-enum';
import { PreviewStatus } from './chat-enums';

/** Whether the signed-in person can open a library file that a message links to. */
export const LibraryFileStatus = textEnum('Available', 'NoAccess', 'Deleted');
export type LibraryFileStatus = TextOf<typeof LibraryFileStatus>;

export interface LibraryFolderName {
  readonly id: string;
  readonly name: string;
}

/** What is known of a file in the org's library. Unknown sizes are null. */
interface LibraryFileFields {
  readonly fileName: string;
  readonly mimeType: string;
  readonly fileSize: number;
  /** Rises each time the file is replaced. */
  readonly version: number;
  readonly hasThumbnail: boolean;
  readonly thumbnailWidth?: number | null;
  readonly thumbnailHeight?: number | null;
  readonly width?: number | null;
  readonly height?: number | null;
  readonly videoDurationInSeconds?: number | null;
  readonly previewStatus?: PreviewStatus;
}

/** A file as the service sends it in listings of the library. */
export interface LibraryFile extends LibraryFileFields {
  readonly id: string;
  /** The folders that contain the file, from the root down. Only the request for a single file returns them. */
  readonly path?: readonly LibraryFolderName[];
}

/** A library file as chats show it. It has only an id and a status while it isn't `Available`. */
export interface LibraryFileEntry extends Partial<LibraryFileFields> {
  readonly libraryFileId: string;
  readonly status: LibraryFileStatus;
  readonly path?: readonly LibraryFolderName[];
}
