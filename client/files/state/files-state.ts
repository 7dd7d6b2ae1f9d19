import { CollectionState, newCollection } from '@client/core/facade/collection-state';

import { FileEntity } from '../records/file-records';

export interface FilesState {
  /** In the order in which they were registered. */
  readonly files: CollectionState<FileEntity>;
  /** Their whole content could not be fetched at the last attempt. */
  readonly fullSizeFailedIds: ReadonlySet<string>;
}

export const initialFilesState: FilesState = {
  files: newCollection<FileEntity>(),
  fullSizeFailedIds: new Set(),
};
