import {
  FORBIDDEN_NAME_CHARACTERS,
  LIBRARY_NAME_MAX_LENGTH,
  splitFileExtension,
} from '@common/library/library-rules';

import { Database, fold } from '../core/database';
import { isText } from '../core/fields';
import { readableName } from '../files/readable-name';
import { StoredLibraryFile, libraryFileById } from './library';
import { linkedCopiesOf } from './linked-copies';
import { refusal } from './refusals';

/** The trimmed name of a folder or file. */
export function nameIn(value: unknown): string {
  const name = isText(value) ? readableName(value).trim() : '';
  if (!name || name.length > LIBRARY_NAME_MAX_LENGTH || FORBIDDEN_NAME_CHARACTERS.test(name)) {
    throw refusal('InvalidName');
  }
  return name;
}

interface Taken {
  readonly id: string;
  readonly isFile: number;
}

/** What has this name in a folder already. Files and folders share their names, whatever the case. */
const holderOf = (db: Database, orgId: string, folderId: string | null, name: string): Taken | undefined =>
  db.get<Taken>(
    `SELECT id, 0 AS isFile FROM library_folders
       WHERE org_id = ?1 AND parent_id IS ?2 AND fold(name) = ?3
     UNION ALL SELECT id, 1 FROM library_files
       WHERE org_id = ?1 AND folder_id IS ?2 AND fold(record ->> 'fileName') = ?3`,
    orgId,
    folderId,
    fold(name),
  );

/** A free name, such as "plan (2).pdf", which never gets too long. */
function freeName(db: Database, orgId: string, folderId: string | null, name: string): string {
  const { base, extension } = splitFileExtension(name);
  for (let number = 2; ; number++) {
    const end = ` (${number})${extension}`;
    const free = base.slice(0, LIBRARY_NAME_MAX_LENGTH - end.length) + end;
    if (!holderOf(db, orgId, folderId, free)) {
      return free;
    }
  }
}

/** Refuses a name that something else in the folder has. */
export function requireFree(
  db: Database,
  orgId: string,
  folderId: string | null,
  name: string,
  ownId?: string,
): void {
  const holder = holderOf(db, orgId, folderId, name);
  if (holder && holder.id !== ownId) {
    throw refusal('NameConflict', {
      suggestedName: freeName(db, orgId, folderId, name),
      ...(holder.isFile
        ? { linkedCopyCount: linkedCopiesOf(db, [holder.id], '').count }
        : { isFolder: true }),
    });
  }
}

export interface NewFile {
  readonly folderId: string | null;
  readonly fileName: string;
  readonly onConflict: 'Fail' | 'Replace' | 'KeepBoth';
}

/** Under which name a new file is stored, and which file it replaces. */
export function placeFor(
  db: Database,
  orgId: string,
  { folderId, fileName, onConflict }: NewFile,
): { readonly fileName: string; readonly replaced?: StoredLibraryFile } {
  const holder = holderOf(db, orgId, folderId, fileName);
  if (!holder) {
    return { fileName };
  }
  if (onConflict === 'KeepBoth') {
    return { fileName: freeName(db, orgId, folderId, fileName) };
  }
  const replaced = onConflict === 'Replace' && holder.isFile ? libraryFileById(db, holder.id) : undefined;
  if (!replaced) {
    requireFree(db, orgId, folderId, fileName);
  }
  return { fileName: replaced?.facts.fileName ?? fileName, replaced };
}
