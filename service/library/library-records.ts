import type {
  LibraryAccessEntry,
  LibraryAccessSummaryEntry,
  LibraryFile,
  LibraryFolder,
  LibraryFolderAccess,
  LibraryFolderView,
} from '@common/protocol/library-records';

import { findChats } from '../chat/chats/chat';
import { spaceById } from '../chat/spaces/space';
import { ServiceContext } from '../core/context';
import { userGroupById } from '../groups/user-groups';
import { userById } from '../people/users';
import { StoredFolder, StoredLibraryFile, findLibraryFiles } from './library';
import { LibrarySight } from './library-sight';

const { compare } = new Intl.Collator('en', { sensitivity: 'base', numeric: true });

export const fileRecord = ({
  id,
  folderId,
  facts,
  createdBy,
  createdAt,
}: StoredLibraryFile): LibraryFile => ({
  ...facts,
  id,
  folderId,
  uploadStatus: 'Completed',
  createdByUserId: createdBy,
  createdDateTime: createdAt,
});

/** Writes the records of the library for one reader, with nothing that they may not see. */
export class LibraryRecords {
  private readonly foldersByParent;
  private readonly filesByFolder;
  readonly files: readonly StoredLibraryFile[];

  constructor(
    private readonly context: ServiceContext,
    private readonly sight: LibrarySight,
    orgId: string,
  ) {
    this.foldersByParent = Map.groupBy(sight.folders, ({ parentId }) => parentId);
    const visible = new Set([null, ...sight.folders.map(({ id }) => id)]);
    this.files = findLibraryFiles(context.db, 'org_id = ?', orgId).filter(({ folderId }) =>
      visible.has(folderId),
    );
    this.filesByFolder = Map.groupBy(this.files, ({ folderId }) => folderId);
  }

  view(folderId: string | null): LibraryFolderView {
    const folder = folderId === null ? null : this.sight.folder(folderId);
    return {
      folder: folder && this.folder(folder),
      path: this.sight.pathOf(folderId),
      folders: this.foldersIn(folderId)
        .map((folder) => this.folder(folder))
        .sort((a, b) => compare(a.name, b.name)),
      files: this.filesIn(folderId)
        .map(fileRecord)
        .sort((a, b) => compare(a.fileName, b.fileName)),
      canManage: this.sight.isManager,
    };
  }

  folder({ id, name, parentId, access }: StoredFolder): LibraryFolder {
    return {
      id,
      name,
      parentFolderId: parentId,
      depth: this.sight.chainOf(id).length,
      isRestricted: access !== null,
      childFolderCount: this.foldersIn(id).length,
      childFileCount: this.filesIn(id).length,
      access,
      accessSummary: this.accessSummary(id),
    };
  }

  /** The rules that limit a folder, the nearest first. */
  accessSummary(folderId: string | null): readonly LibraryAccessSummaryEntry[] {
    return this.sight
      .chainOf(folderId)
      .flatMap(({ id, name, access }) =>
        access
          ? {
              folderId: id,
              folderName: name,
              audienceType: access.audienceType,
              entries: this.entriesOf(access),
            }
          : [],
      )
      .reverse();
  }

  /** Everything below a folder that the reader sees. */
  below(folderId: string): { folders: readonly StoredFolder[]; files: readonly StoredLibraryFile[] } {
    const inner = this.foldersIn(folderId).map((folder) => ({ folder, ...this.below(folder.id) }));
    return {
      folders: inner.flatMap(({ folder, folders }) => [folder, ...folders]),
      files: [...this.filesIn(folderId), ...inner.flatMap(({ files }) => files)],
    };
  }

  private foldersIn = (folderId: string | null) => this.foldersByParent.get(folderId) ?? [];
  private filesIn = (folderId: string | null) => this.filesByFolder.get(folderId) ?? [];

  private entriesOf({ spaceIds, channelIds, userGroupIds, userIds }: LibraryFolderAccess) {
    const { context } = this;
    const entries =
      (type: LibraryAccessEntry['type'], nameOf: (id: string) => string | undefined) =>
      (id: string): LibraryAccessEntry => {
        const name = this.sight.knows(type, id) ? nameOf(id) : undefined;
        return { type, id, ...(name && { name }) };
      };
    return [
      ...spaceIds.map(entries('Space', (id) => spaceById(context.db, id)?.details.name)),
      ...channelIds.map(entries('Channel', (id) => findChats(context.db, 'id = ?', id)[0]?.details.name)),
      ...userGroupIds.map(entries('UserGroup', (id) => userGroupById(context, id)?.name)),
      ...userIds.map(
        entries('User', (id) => {
          const user = userById(context, id);
          return user?.fullName ?? user?.email;
        }),
      ),
    ];
  }
}
