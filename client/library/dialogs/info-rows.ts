import { FileUtils } from '@client/core/files/file-utils';
import { StringUtils } from '@client/core/utils/string-utils';
import { libraryPathLabel } from '@client/files/library-store/library-entries';
import { InfoRow } from '@client/files/panel/channel-file-row';
import { AttachmentUtils } from '@client/files/records/attachment-utils';
import {
  LibraryAccessSummaryEntry,
  LibraryFileDetail,
  LibraryFolderDetail,
} from '@common/protocol/library-records';

import { describeAccessRule } from '../access/access-phrases';
import { pathWithoutSelf } from '../tree/folder-tree';

/** The rule of one folder about who may see what is in it. */
export interface AccessLevel {
  readonly folderName: string;
  readonly rule: string;
}

type UserNames = ReadonlyMap<string, string>;

const dayAndTime = new Intl.DateTimeFormat(undefined, {
  month: 'short',
  day: 'numeric',
  year: 'numeric',
  hour: 'numeric',
  minute: '2-digit',
});

function stamp(dateTime: string, userId: string | undefined, names: UserNames): string {
  const name = names.get(userId ?? '');
  return dayAndTime.format(new Date(dateTime)) + (name ? ` by ${name}` : '');
}

export const fileRows = (file: LibraryFileDetail, names: UserNames): readonly InfoRow[] => [
  { label: 'Location', value: libraryPathLabel(file) },
  { label: 'Type', value: AttachmentUtils.typeLabel(file) },
  { label: 'Size', value: FileUtils.formatFileSize(file.fileSize) },
  { label: 'Added', value: stamp(file.createdDateTime, file.createdByUserId, names) },
  { label: 'Last modified', value: stamp(file.lastModifiedDateTime, file.lastModifiedByUserId, names) },
];

export const folderRows = (folder: LibraryFolderDetail, names: UserNames): readonly InfoRow[] => [
  { label: 'Location', value: libraryPathLabel({ path: pathWithoutSelf(folder.path, folder.id) }) },
  {
    label: 'Contents',
    value: `${StringUtils.count(folder.totalFolderCount, 'folder')}, ${StringUtils.count(folder.totalFileCount, 'file')}`,
  },
  { label: 'Total size', value: FileUtils.formatFileSize(folder.totalSize) },
  { label: 'Created', value: stamp(folder.createdDateTime, folder.createdByUserId, names) },
  {
    label: 'Last modified',
    value: stamp(
      folder.contentsLastModifiedDateTime ?? folder.lastModifiedDateTime,
      folder.contentsLastModifiedByUserId ?? folder.lastModifiedByUserId,
      names,
    ),
  },
];

/** The rules of the folders, the top-level folder first. */
export const accessLevels = (
  summary: readonly LibraryAccessSummaryEntry[] | undefined,
  orgName: string,
): readonly AccessLevel[] =>
  (summary ?? []).toReversed().map((entry) => ({
    folderName: entry.folderName,
    rule:
      entry.audienceType === 'EveryoneExceptGuests'
        ? `Everyone in ${orgName} except guests and connected users`
        : describeAccessRule(entry),
  }));
