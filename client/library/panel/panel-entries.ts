import { StringUtils } from '@client/core/utils/string-utils';
import { AttachmentUtils } from '@client/files/records/attachment-utils';
import { Folder_Fill, Icon } from '@client/ui-kit/icons';
import {
  LibraryFolderView,
  LibraryItem,
  LibraryPathEntry,
  LibrarySearchResult,
} from '@common/protocol/library-records';

import { describeAccessSummary } from '../access/access-phrases';
import { LibraryUploadRow } from '../uploads/upload-row';
import { pathWithoutSelf } from '../tree/folder-tree';

/** A folder or file in the panel's list. */
export interface ItemEntry {
  readonly key: string;
  readonly item: LibraryItem;
  /** The folders above it, shown for what a search has found. */
  readonly path?: readonly LibraryPathEntry[];
}

export interface UploadEntry {
  readonly key: string;
  readonly upload: LibraryUploadRow;
}

export type PanelEntry = ItemEntry | UploadEntry;

/** What the row of an item shows. */
export interface RowView {
  readonly name: string;
  readonly ariaLabel: string;
  readonly icon: Icon;
  readonly countLabel?: string;
  readonly locationLabel?: string;
  readonly lockTooltip?: string;
}

const entryOf = (item: LibraryItem, path?: readonly LibraryPathEntry[]): ItemEntry =>
  item.kind === 'Folder'
    ? { key: `folder:${item.folder.id}`, item, path }
    : { key: `file:${item.file.id}`, item, path };

export const foundEntries = (results: readonly LibrarySearchResult[]): readonly ItemEntry[] =>
  results.map((result) =>
    result.itemType === 'Folder'
      ? entryOf({ kind: 'Folder', folder: result.folder }, pathWithoutSelf(result.path, result.folder.id))
      : entryOf({ kind: 'File', file: result.file }, result.path),
  );

const byName = new Intl.Collator(undefined, { sensitivity: 'base' });

/** The entries of the list: folders, then files. A running upload stands where its file will be. */
export function listedEntries(
  { folders, files }: Pick<LibraryFolderView, 'folders' | 'files'>,
  uploads: readonly LibraryUploadRow[],
): readonly PanelEntry[] {
  const fileIds = uploads.length ? new Set(files.map(({ id }) => id)) : undefined;
  const entries: PanelEntry[] = files.map((file) => entryOf({ kind: 'File', file }));
  for (const upload of uploads) {
    if (upload.status === 'Completed' && upload.fileId && fileIds?.has(upload.fileId)) {
      continue;
    }
    const next = entries.findIndex(
      (entry) =>
        'item' in entry &&
        entry.item.kind === 'File' &&
        byName.compare(entry.item.file.fileName, upload.fileName) > 0,
    );
    entries.splice(next < 0 ? entries.length : next, 0, { key: `upload:${upload.localId}`, upload });
  }
  return [...folders.map((folder) => entryOf({ kind: 'Folder', folder })), ...entries];
}

export function viewOf({ item, path }: ItemEntry): RowView {
  const location = path && { locationLabel: `in ${path.at(-1)?.name ?? 'Org Library'}` };
  if (item.kind === 'File') {
    const { fileName, mimeType } = item.file;
    const icon = AttachmentUtils.fileTypeIcon(mimeType);
    return { name: fileName, ariaLabel: `Open ${fileName}`, icon, ...location };
  }
  const { name, childFolderCount, childFileCount, isRestricted, accessSummary } = item.folder;
  const count = childFolderCount + childFileCount;
  const lockTooltip = isRestricted ? describeAccessSummary(accessSummary) : undefined;
  return {
    name,
    ariaLabel: `Open folder ${name}${lockTooltip ? `, restricted: ${lockTooltip}` : ''}`,
    icon: Folder_Fill,
    countLabel: count ? StringUtils.count(count, 'item') : undefined,
    lockTooltip,
    ...location,
  };
}
