import { ChatTypes, FileUploadStatus, PreviewStatus } from './chat-enums';
import { TextOf, textEnum } from './text-enum';

/** Whether the signed-in person can open a library file that a message links to. */
export const LibraryFileStatus = textEnum('Available', 'NoAccess', 'Deleted');
export type LibraryFileStatus = TextOf<typeof LibraryFileStatus>;

/** One folder of a path. Paths run from the top-level folder down and leave out the root. */
export interface LibraryPathEntry {
  readonly id: string;
  readonly name: string;
}

/** What screens show of a library file. Unknown sizes are null. */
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

/** A library file as anything shows it that doesn't care where it lies. */
export interface LibraryFileSummary extends LibraryFileFields {
  readonly id: string;
  readonly path?: readonly LibraryPathEntry[];
}

/** A library file as chats show it. It has only an id and a status while it isn't `Available`. */
export interface LibraryFileEntry extends Partial<LibraryFileFields> {
  readonly libraryFileId: string;
  readonly status: LibraryFileStatus;
  readonly path?: readonly LibraryPathEntry[];
}

/** A file as listings of the library carry it. */
export interface LibraryFile extends LibraryFileFields {
  readonly id: string;
  readonly uploadStatus: FileUploadStatus;
  /** Null at the root. */
  readonly folderId: string | null;
  readonly createdByUserId: string;
  readonly createdDateTime: string;
}

export const LibraryAudienceType = textEnum('EveryoneExceptGuests', 'Specific');
export type LibraryAudienceType = TextOf<typeof LibraryAudienceType>;

/** Who may see a folder and what lies in it, besides the org's owners. Null in its place means everybody. */
export interface LibraryFolderAccess {
  readonly audienceType: LibraryAudienceType;
  readonly spaceIds: readonly string[];
  readonly channelIds: readonly string[];
  readonly userGroupIds: readonly string[];
  readonly userIds: readonly string[];
}

export interface LibraryAccessEntry {
  readonly type: 'Space' | 'Channel' | 'UserGroup' | 'User';
  readonly id: string;
  /** Absent if the reader may not see this space, channel, group or person. */
  readonly name?: string;
}

/** The rule of one folder, in words that its reader may see. */
export interface LibraryAccessSummaryEntry {
  readonly folderId: string;
  readonly folderName: string;
  readonly audienceType: LibraryAudienceType;
  readonly entries: readonly LibraryAccessEntry[];
}

export interface LibraryFolder {
  readonly id: string;
  readonly name: string;
  /** Null for a top-level folder. */
  readonly parentFolderId: string | null;
  /** 1 for a top-level folder. */
  readonly depth: number;
  /** Whether the folder has a rule of its own. */
  readonly isRestricted: boolean;
  readonly childFolderCount: number;
  readonly childFileCount: number;
  readonly access: LibraryFolderAccess | null;
  /** The rules that limit the folder: its own first, then those of the folders above it. */
  readonly accessSummary: readonly LibraryAccessSummaryEntry[];
}

export interface LibraryFolderDetail extends LibraryFolder {
  readonly path: readonly LibraryPathEntry[];
  /** Counts everything below the folder, at any depth. */
  readonly totalFolderCount: number;
  readonly totalFileCount: number;
  readonly totalSize: number;
  readonly createdDateTime: string;
  readonly createdByUserId: string;
  readonly lastModifiedDateTime: string;
  readonly lastModifiedByUserId: string;
  /** Absent if nothing inside has changed yet. */
  readonly contentsLastModifiedDateTime?: string;
  readonly contentsLastModifiedByUserId?: string;
}

/** A message that carries a library file. */
export interface LibraryLinkedCopy {
  readonly chatId: string;
  readonly chatType: 'Channel' | ChatTypes;
  readonly messageId: string;
  readonly threadId?: string;
  readonly sharedByUserId: string;
  readonly sharedDateTime: string;
}

export interface LibraryFileDetail extends LibraryFile {
  /** The folders from the top down to the one with the file. */
  readonly path: readonly LibraryPathEntry[];
  readonly lastModifiedDateTime: string;
  readonly lastModifiedByUserId: string;
  readonly accessSummary: readonly LibraryAccessSummaryEntry[];
  /** The copies in conversations of the reader. */
  readonly linkedCopies?: readonly LibraryLinkedCopy[];
  /** The number of all copies. */
  readonly linkedCopyCount?: number;
}

export interface LibraryFolderLinkedCopies {
  readonly items: readonly Pick<LibraryLinkedCopy, 'chatId'>[];
  /** Copies in conversations that the reader isn't in. */
  readonly hiddenCount: number;
}

/** The content of one folder. */
export interface LibraryFolderView {
  /** Null for the root. */
  readonly folder: LibraryFolder | null;
  /** The folders from the top down. The last one may be the folder itself. */
  readonly path: readonly LibraryPathEntry[];
  readonly folders: readonly LibraryFolder[];
  readonly files: readonly LibraryFile[];
  /** Whether the reader may change the library. */
  readonly canManage: boolean;
}

export type LibraryItem =
  | { readonly kind: 'Folder'; readonly folder: LibraryFolder }
  | { readonly kind: 'File'; readonly file: LibraryFile };

export type LibrarySearchResult =
  | {
      readonly itemType: 'Folder';
      readonly folder: LibraryFolder;
      readonly path: readonly LibraryPathEntry[];
    }
  | { readonly itemType: 'File'; readonly file: LibraryFile; readonly path: readonly LibraryPathEntry[] };

export interface LibrarySearchResults {
  readonly results: readonly LibrarySearchResult[];
  readonly totalCount: number;
}

/** What happens to a new file whose name is taken. */
export const LibraryConflictPolicy = textEnum('Fail', 'Replace', 'KeepBoth');
export type LibraryConflictPolicy = TextOf<typeof LibraryConflictPolicy>;

/** Moves a file from a message into the library. */
export interface LibrarySaveAttachmentRequest {
  readonly chatId: string;
  readonly messageId: string;
  readonly chatFileId: string;
  readonly folderId: string | null;
  readonly onConflict: LibraryConflictPolicy;
}

export interface NewLibraryFile {
  readonly fileName: string;
  readonly totalSize: number;
  readonly mimeType?: string;
  readonly folderId: string | null;
  readonly onConflict: LibraryConflictPolicy;
}

export interface StartedLibraryUpload {
  readonly uploadId: string;
  readonly fileId: string;
}

interface LibrarySocketFields {
  LibraryFolderContentsChanged: { readonly folderId?: string | null };
  LibraryFileUploadCompleted: { readonly fileId: string };
  LibraryFileUploadError: { readonly fileId: string };
  LibraryFilePreviewStatusUpdated: { readonly fileId: string; readonly previewStatus: PreviewStatus };
  LibraryFileChanged: { readonly libraryFileId: string; readonly isDeleted?: boolean };
  /** Without a folder, anything may have changed. */
  LibraryAccessChanged: { readonly folderId?: string | null };
}

/** What the service tells of the library. It carries ids only, since not everybody may know the names. */
export type LibrarySocketMessage = {
  [Type in keyof LibrarySocketFields]: {
    readonly type: Type;
    readonly orgId?: string;
  } & LibrarySocketFields[Type];
}[keyof LibrarySocketFields];
