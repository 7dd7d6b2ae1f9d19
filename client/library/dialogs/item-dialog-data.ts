import { DialogData } from '@client/ui-kit/dialog/dialog-data';
import { LibraryItem } from '@common/protocol/library-records';

/** The data of the dialogs for one folder or file. */
export interface LibraryItemDialogData extends DialogData {
  readonly item: LibraryItem;
}

export const idOf = (item: LibraryItem): string => (item.kind === 'Folder' ? item.folder.id : item.file.id);

export const nameOf = (item: LibraryItem): string =>
  item.kind === 'Folder' ? item.folder.name : item.file.fileName;

/** The folder that the item lies in; null at the root. */
export const parentIdOf = (item: LibraryItem): string | null =>
  (item.kind === 'Folder' ? item.folder.parentFolderId : item.file.folderId) ?? null;
