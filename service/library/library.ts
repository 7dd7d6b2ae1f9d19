import type { LibraryFile, LibraryFolderAccess } from '@common/protocol/library-records';

import { Database } from '../core/database';

/** Who made something, and who changed it last. */
interface History {
  readonly createdBy: string;
  readonly createdAt: string;
  readonly modifiedBy: string;
  readonly modifiedAt: string;
}

export interface StoredFolder extends History {
  readonly id: string;
  readonly orgId: string;
  readonly parentId: string | null;
  readonly name: string;
  readonly access: LibraryFolderAccess | null;
}

/** What a library file says of its content. */
export type FileFacts = Omit<
  LibraryFile,
  'id' | 'folderId' | 'uploadStatus' | 'createdByUserId' | 'createdDateTime'
>;

export interface StoredLibraryFile extends History {
  readonly id: string;
  readonly orgId: string;
  readonly folderId: string | null;
  /** The id of the content, another one for each version. */
  readonly contentId: string;
  readonly facts: FileFacts;
}

const HISTORY = `created_by AS createdBy, created_at AS createdAt, modified_by AS modifiedBy,
  modified_at AS modifiedAt`;

export const foldersOfOrg = (db: Database, orgId: string): StoredFolder[] =>
  db
    .all<Omit<StoredFolder, 'access'> & { readonly access: string | null }>(
      `SELECT id, org_id AS orgId, parent_id AS parentId, name, access, ${HISTORY}
       FROM library_folders WHERE org_id = ?`,
      orgId,
    )
    .map((row) => ({ ...row, access: row.access === null ? null : JSON.parse(row.access) }));

/** Whether a rule of the folder, or of one above it, limits who sees what is in it. */
export const hasRule = (db: Database, folderId: string | null): boolean =>
  db.get(
    `WITH RECURSIVE above AS (
       SELECT parent_id, access FROM library_folders WHERE id = ?
       UNION ALL
       SELECT folder.parent_id, folder.access FROM library_folders AS folder JOIN above ON folder.id = above.parent_id
     )
     SELECT 1 FROM above WHERE access IS NOT NULL LIMIT 1`,
    folderId,
  ) !== undefined;

export const findLibraryFiles = (
  db: Database,
  where: string,
  ...values: (string | null)[]
): StoredLibraryFile[] =>
  db
    .all<Omit<StoredLibraryFile, 'facts'> & { readonly record: string }>(
      `SELECT id, org_id AS orgId, folder_id AS folderId, content_id AS contentId, record, ${HISTORY}
       FROM library_files WHERE ${where}`,
      ...values,
    )
    .map(({ record, ...row }) => ({ ...row, facts: JSON.parse(record) }));

export const libraryFileById = (db: Database, id: string): StoredLibraryFile | undefined =>
  findLibraryFiles(db, 'id = ?', id)[0];

export function saveFolder(db: Database, folder: StoredFolder): void {
  db.run(
    `INSERT INTO library_folders
       (id, org_id, parent_id, name, access, created_by, created_at, modified_by, modified_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)
     ON CONFLICT (id) DO UPDATE SET parent_id = excluded.parent_id, name = excluded.name,
       access = excluded.access, modified_by = excluded.modified_by, modified_at = excluded.modified_at`,
    folder.id,
    folder.orgId,
    folder.parentId,
    folder.name,
    folder.access && JSON.stringify(folder.access),
    folder.createdBy,
    folder.createdAt,
    folder.modifiedBy,
    folder.modifiedAt,
  );
}

export function saveLibraryFile(db: Database, file: StoredLibraryFile): void {
  db.run(
    `INSERT INTO library_files
       (id, org_id, folder_id, content_id, record, created_by, created_at, modified_by, modified_at)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)
     ON CONFLICT (id) DO UPDATE SET folder_id = excluded.folder_id, content_id = excluded.content_id,
       record = excluded.record, modified_by = excluded.modified_by, modified_at = excluded.modified_at`,
    file.id,
    file.orgId,
    file.folderId,
    file.contentId,
    JSON.stringify(file.facts),
    file.createdBy,
    file.createdAt,
    file.modifiedBy,
    file.modifiedAt,
  );
}
