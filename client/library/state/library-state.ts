import {
  LibraryFolder,
  LibraryFolderView,
  LibraryPathEntry,
  LibrarySearchResults,
} from '@common/protocol/library-records';

import { folderKey, pathWithoutSelf } from '../tree/folder-tree';

export type LibrarySearchState = 'Idle' | 'Loading' | 'Loaded' | 'Error';

/** `Loaded` as long as there is something to show, also while it is read again. */
export type LibraryLoadState = 'Idle' | 'Loading' | 'Loaded' | 'Error';

export interface OrgLibraryState {
  /** The listings that were read, by `folderKey`. */
  readonly folders: ReadonlyMap<string, LibraryFolderView>;
  /** Null for the root. */
  readonly currentFolderId: string | null;
  /** Whether the current folder is gone, and the next one above it is being looked for. */
  readonly isLeaving: boolean;
  /** The text of the filter, as it was typed. */
  readonly filterText: string;
  readonly searchResults: LibrarySearchResults | null;
  readonly searchState: LibrarySearchState;
}

export const EMPTY_LIBRARY: OrgLibraryState = {
  folders: new Map(),
  currentFolderId: null,
  isLeaving: false,
  filterText: '',
  searchResults: null,
  searchState: 'Idle',
};

type Folders = OrgLibraryState['folders'];

/** The folders above the one that a listing shows. */
export const ancestorsOf = (view: LibraryFolderView | undefined): readonly LibraryPathEntry[] =>
  pathWithoutSelf(view?.path ?? [], view?.folder?.id);

/** The path of the files in a listing. */
export const pathOfFiles = (view: LibraryFolderView): readonly LibraryPathEntry[] =>
  view.folder ? [...ancestorsOf(view), nameOf(view.folder)] : [];

/** A folder with those above it. Until its own listing is there, that of the folder above is used. */
export function placeOf(
  folders: Folders,
  folderId: string | null,
): { readonly folder: LibraryFolder; readonly path: readonly LibraryPathEntry[] } | undefined {
  const own = folders.get(folderKey(folderId));
  if (own) {
    return own.folder ? { folder: own.folder, path: ancestorsOf(own) } : undefined;
  }
  return [...folders.values()].flatMap((view) => {
    const folder = view.folders.find(({ id }) => id === folderId);
    return folder ? { folder, path: pathOfFiles(view) } : [];
  })[0];
}

const nameOf = ({ id, name }: LibraryFolder): LibraryPathEntry => ({ id, name });

/**
 * The listings that may be outdated after a change: those of the changed folders, those that show how much these
 * contain, and all below the changed subtrees. Everything is below the root.
 */
export function staleKeys(
  folders: Folders,
  changedIds: readonly (string | null)[],
  subtreeIds: readonly (string | null)[] = changedIds,
): readonly string[] {
  const below = [...folders]
    .filter(([, { folder, path }]) =>
      subtreeIds.some(
        (id) => folder && (id === null || id === folder.id || path.some((one) => one.id === id)),
      ),
    )
    .map(([key]) => key);
  const above = [...folders]
    .filter(([, view]) => view.folders.some(({ id }) => changedIds.includes(id)))
    .map(([key]) => key);
  return [...new Set([...[...changedIds, ...subtreeIds].map(folderKey), ...above, ...below])];
}
