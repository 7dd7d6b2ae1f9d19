/*
 * Registers the endpoints for library folders and for the search, and exports the small helpers
 * that the file routes share. A change runs in a fixed order: a LibrarySight finds the folder and
 * demands the right to manage it, then names and depth are checked, then the row is saved and
 * events go out. Where a change affects what people see, a second sight is made after the save,
 * because the first one belongs to the state before it. Some checks need all folders of the org,
 * since the caller may not see everything below a folder.
 */
import { randomUUID } from 'node:crypto';

import { LIBRARY_MAX_DEPTH, LIBRARY_NAME_MAX_LENGTH } from '@common/library/library-rules';
import type {
  LibraryFolderDetail,
  LibraryFolderLinkedCopies,
  LibrarySearchResult,
  LibrarySearchResults,
} from '@common/protocol/library-records';
import { foldAccents, isNamed } from '@common/search/named';

import { inFolder, libraryFile, noteFile } from '../audit/file-log';
import { nextTime } from '../chat/clock';
import { Call, Endpoints } from '../core/endpoints';
import { isCount, isLongText, isText, orNull, readFields, required } from '../core/fields';
import { pageSize } from '../core/paging';
import { accessIn } from './access-rules';
import { StoredFolder, foldersOfOrg, saveFolder } from './library';
import { readersOf, tellAccessChanged, tellContentsChanged, tellFileChanged } from './library-events';
import { LibraryRecords, fileRecord } from './library-records';
import { LibrarySight } from './library-sight';
import { linkedCopiesOf } from './linked-copies';
import { nameIn, requireFree } from './names';
import { refusal } from './refusals';

export const sightOf = ({ context, caller }: Pick<Call, 'context' | 'caller'>) =>
  new LibrarySight(context, caller);

/**
 * The records are built on the same sight that is returned, so checks and answers within one call
 * rest on the same view of the library.
 */
export function recordsFor({ context, caller }: Pick<Call, 'context' | 'caller'>) {
  const sight = new LibrarySight(context, caller);
  return { sight, records: new LibraryRecords(context, sight, caller.orgId) };
}

/** Who changes something, and when. */
export const changeBy = ({ caller }: Call) => ({ modifiedBy: caller.userId, modifiedAt: nextTime() });

/** The folders of the library: what lies in them, who may see them, and all changes to them. */
export function folderRoutes(on: Endpoints): void {
  on.get('/items', (call) => recordsFor(call).records.view(null));
  on.get('/folders/:folderId/items', (call) => recordsFor(call).records.view(call.params.folderId));
  on.get('/folders', (call) => {
    const { sight, records } = recordsFor(call);
    return sight.folders.map((folder) => records.folder(folder));
  });
  on.get('/folders/:folderId', folderDetail);
  on.get('/folders/:folderId/linkedCopies', linkedCopies);
  on.post('/search', search);

  on.create('/folders', (call) => {
    const { db } = call.context;
    const { orgId, userId } = call.caller;
    const fields = readFields(call.body, { name: isText, parentFolderId: isText });
    const parentId = fields.parentFolderId ?? null;
    const sight = sightOf(call);
    sight.requireManaged(parentId);
    const name = nameIn(fields.name);
    // The new folder takes one level itself, so a parent chain that already has LIBRARY_MAX_DEPTH
    // folders is full.
    if (sight.chainOf(parentId).length >= LIBRARY_MAX_DEPTH) {
      throw refusal('TooDeep');
    }
    requireFree(db, orgId, parentId, name);
    const id = randomUUID();
    const change = changeBy(call);
    // One time from changeBy serves for both, so a new folder has equal creation and modification
    // times.
    const history = { createdBy: userId, createdAt: change.modifiedAt, ...change };
    saveFolder(db, { id, orgId, parentId, name, access: null, ...history });
    tellContentsChanged(call, orgId, parentId);
    return id;
  });

  on.patch('/folders/:folderId', (call) => {
    const fields = readFields(call.body, { name: isText, parentFolderId: orNull(isText) });
    const { sight, records } = recordsFor(call);
    const before = sight.folder(call.params.folderId);
    sight.requireManaged(before.id);
    // Null moves the folder to the top level, while an absent field leaves it where it is.
    const parentId = fields.parentFolderId === undefined ? before.parentId : fields.parentFolderId;
    const name = fields.name === undefined ? before.name : nameIn(fields.name);
    const { orgId } = before;
    const { db } = call.context;
    // Moving needs the right to manage the target too, and room for the whole subtree. A mere
    // rename skips both checks, as the depth doesn't change.
    if (parentId !== before.parentId) {
      sight.requireManaged(parentId);
      requireRoom(foldersOfOrg(db, orgId), before, sight.chainOf(parentId));
    }
    requireFree(db, orgId, parentId, name, before.id);
    saveFolder(db, { ...before, name, parentId, ...changeBy(call) });
    // Messages show the path of the files that they link to, and other access rules may hold in a new place.
    tellAccessChanged(call, orgId, before.id);
    if (parentId !== before.parentId) {
      // The sight made before the save gives the old place of each file and this new one gives the
      // new place. Using one of them for both would log the same place twice.
      const after = sightOf(call);
      records.below(before.id).files.forEach((file) =>
        noteFile(call, {
          action: 'Moved',
          file: libraryFile(file),
          where: inFolder(after, file.folderId),
          from: inFolder(sight, file.folderId),
        }),
      );
    }
    // After a rename both arguments are the same parent, and tellContentsChanged goes through a
    // Set, so its readers hear of it once. After a move both places are told.
    tellContentsChanged(call, orgId, before.parentId, parentId);
  });

  on.put('/folders/:folderId/access', (call) => {
    const { context, caller } = call;
    const sight = sightOf(call);
    const before = sight.folder(call.params.folderId);
    sight.requireManaged(before.id);
    const access = accessIn(call.body, before.access, sight);
    saveFolder(context.db, { ...before, access, ...changeBy(call) });
    // The question is put to a new sight, made after the save, so that it's answered under the new
    // rule. A manager who would shut themselves out gets a refusal, and no event is sent since
    // that comes last.
    if (!new LibrarySight(context, caller).sees(before.id)) {
      throw refusal('ExcludesSelf');
    }
    tellAccessChanged(call, before.orgId, before.id);
  });

  on.delete('/folders/:folderId', (call) => {
    const { db } = call.context;
    const { sight, records } = recordsFor(call);
    const { id, orgId, parentId } = sight.folder(call.params.folderId);
    sight.requireManaged(id);
    const visible = records.below(id);
    const all = heightAndIds(foldersOfOrg(db, orgId), id).ids;
    // The list of all ids includes the folder itself, hence the 1. With three folders below it of
    // which the caller sees two, 4 is more than 3 and nothing is deleted.
    if (all.length > visible.folders.length + 1) {
      throw refusal('ContainsRestrictedItems');
    }
    // Log entries and file events come before the delete, as the paths and the readers are worked
    // out from folders that must still exist.
    visible.files.forEach((file) =>
      noteFile(call, {
        action: 'Deleted',
        file: libraryFile(file),
        where: inFolder(sight, file.folderId),
      }),
    );
    // Readers depend on the folder alone, so they're worked out once for each folder that holds
    // files, not once for each file.
    Map.groupBy(visible.files, ({ folderId }) => folderId).forEach((files, folderId) => {
      const readers = readersOf(call, orgId, folderId);
      files.forEach((file) => tellFileChanged(call, orgId, readers, file.id, true));
    });
    db.run('DELETE FROM library_folders WHERE id = ?', id);
    // The parent's readers are told, since the folder itself is gone by now.
    tellContentsChanged(call, orgId, parentId);
  });
}

/** How many levels a folder takes with all that is below it, and the ids of these folders. */
function heightAndIds(
  folders: readonly StoredFolder[],
  id: string,
): { height: number; ids: readonly string[] } {
  // This goes down the tree by recursion, searching the flat list once for every folder it
  // reaches. It ends because no folder may lie below itself, which requireRoom ensures for moves.
  const inner = folders
    .filter(({ parentId }) => parentId === id)
    .map((child) => heightAndIds(folders, child.id));
  // The 0 gives a folder without children the height 1; without it Math.max would return
  // -Infinity. For A with child B and grandchild C the heights are 3, 2 and 1, and the ids of A
  // are A, B and C.
  return {
    height: 1 + Math.max(0, ...inner.map(({ height }) => height)),
    ids: [id, ...inner.flatMap(({ ids }) => ids)],
  };
}

/** A folder moves with all that is in it, also with what the manager doesn't see. */
function requireRoom(
  folders: readonly StoredFolder[],
  { id }: StoredFolder,
  target: readonly StoredFolder[],
): void {
  // The target lies in the moved folder or is that folder itself, so the move would cut the
  // subtree off in a loop.
  if (target.some((folder) => folder.id === id)) {
    throw refusal('InvalidMove');
  }
  // A folder of height 3 that moves below a chain of 2 needs 5 levels in all, so it's the deepest
  // branch that decides.
  if (target.length + heightAndIds(folders, id).height > LIBRARY_MAX_DEPTH) {
    throw refusal('TooDeep');
  }
}

function folderDetail(call: Call<'folderId'>): LibraryFolderDetail {
  const { sight, records } = recordsFor(call);
  const folder = sight.folder(call.params.folderId);
  const { folders, files } = records.below(folder.id);
  // The newest change comes first. In an empty folder latest is undefined, and the two fields on
  // its contents are left out of the answer.
  const [latest] = [...folders, ...files].sort((a, b) => b.modifiedAt.localeCompare(a.modifiedAt));
  return {
    ...records.folder(folder),
    path: sight.pathOf(folder.id),
    totalFolderCount: folders.length,
    totalFileCount: files.length,
    totalSize: files.reduce((sum, { facts }) => sum + facts.fileSize, 0),
    createdDateTime: folder.createdAt,
    createdByUserId: folder.createdBy,
    lastModifiedDateTime: folder.modifiedAt,
    lastModifiedByUserId: folder.modifiedBy,
    ...(latest && {
      contentsLastModifiedDateTime: latest.modifiedAt,
      contentsLastModifiedByUserId: latest.modifiedBy,
    }),
  };
}

function linkedCopies(call: Call<'folderId'>): LibraryFolderLinkedCopies {
  const { sight, records } = recordsFor(call);
  const { files } = records.below(sight.folder(call.params.folderId).id);
  const ids = files.map(({ id }) => id);
  const { copies, count } = linkedCopiesOf(call.context.db, ids, call.caller.userId);
  // Copies in chats that aren't listed are given as a number alone: with a count of 5 and 3 listed
  // copies, hiddenCount is 2.
  return { items: copies.map(({ chatId }) => ({ chatId })), hiddenCount: count - copies.length };
}

/** Names that begin with the text come first. */
function search(call: Call): LibrarySearchResults {
  const fields = readFields(call.body, { searchText: isLongText, top: isCount });
  const text = required(fields.searchText, 'searchText').trim().slice(0, LIBRARY_NAME_MAX_LENGTH);
  const { sight, records } = recordsFor(call);
  // Text that is blank after trimming finds nothing, rather than everything.
  const found = (name: string) => text !== '' && isNamed(name, text);
  // The name is carried along for sorting and is taken off again before the answer goes out.
  const results: (LibrarySearchResult & { readonly name: string })[] = [
    ...sight.folders
      .filter(({ name }) => found(name))
      .map((folder) => ({
        itemType: 'Folder' as const,
        name: folder.name,
        folder: records.folder(folder),
        path: sight.pathOf(folder.id),
      })),
    ...records.files
      .filter(({ facts }) => found(facts.fileName))
      .map((file) => ({
        itemType: 'File' as const,
        name: file.facts.fileName,
        file: fileRecord(file),
        path: sight.pathOf(file.folderId),
      })),
  ];
  // Gives 0 to names that begin with the text and 1 to others, so for "Plan" the name "Planning"
  // sorts before "Old Plan", though the alphabet says otherwise. Equal ranks go by name.
  const rank = ({ name }: { readonly name: string }) =>
    Number(!foldAccents(name).startsWith(foldAccents(text)));
  results.sort((a, b) => rank(a) - rank(b) || a.name.localeCompare(b.name));
  // totalCount counts every match, also those cut off by the page size, for which 100 is requested
  // if top is absent.
  return {
    results: results
      .slice(0, pageSize(String(fields.top ?? 100)))
      .map(({ name: _name, ...result }) => result),
    totalCount: results.length,
  };
}
