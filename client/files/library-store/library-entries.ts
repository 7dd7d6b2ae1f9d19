import { FileUploadStatus, PreviewStatus } from '@common/protocol/chat-enums';
import { ChatFile } from '@common/protocol/chat-records';
import {
  LibraryFileEntry,
  LibraryFileStatus,
  LibraryFileSummary,
  LibraryPathEntry,
} from '@common/protocol/library-records';

export const toLibraryFileEntry = (
  file: LibraryFileSummary,
  path: readonly LibraryPathEntry[],
): LibraryFileEntry => ({
  libraryFileId: file.id,
  status: LibraryFileStatus.Available,
  fileName: file.fileName,
  mimeType: file.mimeType,
  fileSize: file.fileSize,
  version: file.version,
  hasThumbnail: file.hasThumbnail,
  thumbnailWidth: file.thumbnailWidth ?? null,
  thumbnailHeight: file.thumbnailHeight ?? null,
  width: file.width ?? null,
  height: file.height ?? null,
  videoDurationInSeconds: file.videoDurationInSeconds ?? null,
  previewStatus: file.previewStatus,
  path,
});

/** The fields that files of chats have as well. They are empty unless the library file is available. */
export function fileFieldsOf(entry: LibraryFileEntry | undefined) {
  const file = entry?.status === LibraryFileStatus.Available ? entry : undefined;
  return {
    fileName: file?.fileName ?? '',
    mimeType: file?.mimeType ?? '',
    fileSize: file?.fileSize ?? 0,
    hasThumbnail: file?.hasThumbnail ?? false,
    thumbnailWidth: file?.thumbnailWidth ?? undefined,
    thumbnailHeight: file?.thumbnailHeight ?? undefined,
    width: file?.width ?? undefined,
    height: file?.height ?? undefined,
    videoDurationInSeconds: file?.videoDurationInSeconds ?? undefined,
    previewStatus: file?.previewStatus ?? PreviewStatus.None,
    uploadStatus: FileUploadStatus.Completed,
  } satisfies Partial<ChatFile>;
}

/** The library file in the form of a chat file, for the components that show both. */
export const libraryEntryToChatFile = (entry: LibraryFileEntry, senderId: string): ChatFile => ({
  id: entry.libraryFileId,
  ...fileFieldsOf(entry),
  uploadedById: senderId,
  createdDateTime: '',
});

/** Where a file or folder lies in the library, such as "Org Library / Marketing / Logos". */
export const libraryPathLabel = ({ path = [] }: Pick<LibraryFileEntry, 'path'>): string =>
  ['Org Library', ...path.map(({ name }) => name)].join(' / ');

/** The folder that contains the file; null if it lies in the library's root. */
export const lastFolderId = (entry: LibraryFileEntry | null | undefined): string | null =>
  entry?.path?.at(-1)?.id ?? null;

/** Whether two entries have the same values. A missing value equals null. */
export function isSameEntry(a: LibraryFileEntry, b: LibraryFileEntry): boolean {
  const { path: pathA = [], ...fieldsA } = a;
  const { path: pathB = [], ...fieldsB } = b;
  const names = [...Object.keys(fieldsA), ...Object.keys(fieldsB)] as (keyof typeof fieldsA)[];
  return (
    names.every((name) => (fieldsA[name] ?? null) === (fieldsB[name] ?? null)) &&
    pathA.length === pathB.length &&
    pathA.every(({ id, name }, index) => id === pathB[index]?.id && name === pathB[index].name)
  );
}
