import { CollectionState, newCollection } from '@client/core/facade/collection-state';

import { FileEntity } from '../records/file-records';

export interface FilesState {
  /** In the order of registration. */
  readonly files: CollectionState<FileEntity>;
  /** Files whose whole content couldn't be loaded at the last attempt. */
  readonly fullSizeFailedIds: ReadonlySet<string>;
}

export const initialFilesState: FilesState = {
  files: newCollection<FileEntity>(),
  fullSizeFailedIds: new Set(),
};
