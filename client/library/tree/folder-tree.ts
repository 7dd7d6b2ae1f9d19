import { LIBRARY_MAX_DEPTH } from '@common/library/library-rules';
import { LibraryFolder, LibraryPathEntry } from '@common/protocol/library-records';

/** The key of the root, which has no id. */
export const ROOT_FOLDER_KEY = 'root';

/** The fields that the tree needs of a folder. */
export type TreeFolder = Pick<LibraryFolder, 'id' | 'name' | 'parentFolderId' | 'depth' | 'isRestricted'>;

/**
 * Why something can't be moved to a folder: it is the folder itself or lies inside it, it contains the item already, or
 * it lies too deep for what the item contains.
 */
export type MoveTargetBlock = 'Self' | 'CurrentLocation' | 'TooDeep';

/** A place that something can be moved to or saved in. */
export interface MoveTarget {
  /** Null for the root. */
  readonly id: string | null;
  readonly name: string;
  readonly depth: number;
  readonly block?: MoveTargetBlock;
  readonly isRestricted: boolean;
}

/** The item that is being moved. Without a parent it lies nowhere yet. */
export interface MoveSubject {
  readonly kind: 'Folder' | 'File';
  readonly id: string;
  readonly parentId?: string | null;
}

export const folderKey = (folderId: string | null): string => folderId ?? ROOT_FOLDER_KEY;

const byName = new Intl.Collator(undefined, { sensitivity: 'base' });

export function groupFoldersByParent<Folder extends TreeFolder>(
  folders: readonly Folder[],
): ReadonlyMap<string | null, readonly Folder[]> {
  const sorted = folders.toSorted((a, b) => byName.compare(a.name, b.name));
  return Map.groupBy(sorted, ({ parentFolderId }) => parentFolderId ?? null);
}

/** The number of levels that a folder and everything below it take. */
export function subtreeHeight(folderId: string, folders: readonly TreeFolder[]): number {
  const children = folders.filter(({ parentFolderId }) => parentFolderId === folderId);
  return 1 + Math.max(0, ...children.map(({ id }) => subtreeHeight(id, folders)));
}

/** The folder itself and all below it. */
export function descendantIds(folderId: string, folders: readonly TreeFolder[]): ReadonlySet<string> {
  const children = folders.filter(({ parentFolderId }) => parentFolderId === folderId);
  return new Set([folderId, ...children.flatMap(({ id }) => [...descendantIds(id, folders)])]);
}

/** All places in the order of the tree, each with the reason why the subject can't go there. */
export function buildMoveTargets(
  subject: MoveSubject,
  folders: readonly TreeFolder[],
): readonly MoveTarget[] {
  const byParent = groupFoldersByParent(folders);
  const isFolder = subject.kind === 'Folder';
  const own = isFolder ? descendantIds(subject.id, folders) : new Set<string>();
  const height = isFolder ? subtreeHeight(subject.id, folders) : 0;
  const blockOf = (id: string | null, depth: number): MoveTargetBlock | undefined => {
    if (id !== null && own.has(id)) {
      return 'Self';
    }
    if (id === subject.parentId) {
      return 'CurrentLocation';
    }
    return depth + height > LIBRARY_MAX_DEPTH ? 'TooDeep' : undefined;
  };
  const below = (parentId: string | null): MoveTarget[] =>
    (byParent.get(parentId) ?? []).flatMap(({ id, name, depth, isRestricted }) => [
      { id, name, depth, isRestricted, block: blockOf(id, depth) },
      ...below(id),
    ]);
  const root = { id: null, name: 'Org Library', depth: 0, isRestricted: false, block: blockOf(null, 0) };
  return [root, ...below(null)];
}

/** The folder and those above it, the nearest first. It ends at a parent that isn't in the list. */
function upwards<Folder extends TreeFolder>(folderId: string | null, folders: readonly Folder[]): Folder[] {
  const folder = folders.find(({ id }) => id === folderId);
  return folder ? [folder, ...upwards(folder.parentFolderId ?? null, folders)] : [];
}

/** The folder itself, or the next one above it, that has an access rule of its own. */
export const nearestRestrictedFolder = <Folder extends TreeFolder>(
  folderId: string | null,
  folders: readonly Folder[],
): Folder | null => upwards(folderId, folders).find(({ isRestricted }) => isRestricted) ?? null;

export const folderPathFromList = (
  folderId: string | null,
  folders: readonly TreeFolder[],
): readonly LibraryPathEntry[] =>
  upwards(folderId, folders)
    .map(({ id, name }) => ({ id, name }))
    .reverse();

/** The path of a folder may or may not end with itself. This always leaves it out. */
export const pathWithoutSelf = (
  path: readonly LibraryPathEntry[],
  folderId: string | null | undefined,
): readonly LibraryPathEntry[] => (path.at(-1)?.id === folderId ? path.slice(0, -1) : path);
