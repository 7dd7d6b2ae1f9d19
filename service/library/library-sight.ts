import { isOutsider } from '@common/people/is-outsider';
import type {
  LibraryAccessEntry,
  LibraryFolderAccess,
  LibraryPathEntry,
} from '@common/protocol/library-records';

import { isChosenUser, isOwnerOrAdmin } from '../accounts/rights';
import { ServiceContext } from '../core/context';
import { groupIdsOfUser } from '../groups/user-groups';
import { orgById } from '../orgs/orgs';
import { userById } from '../people/users';
import { StoredFolder, StoredLibraryFile, findLibraryFiles, foldersOfOrg, libraryFileById } from './library';
import { nothingThere, refusal } from './refusals';

interface Viewer {
  readonly userId: string;
  readonly orgId: string;
}

/**
 * The library as one person sees it. Whatever shows or changes something of the library asks here: a file or folder
 * that the person may not see is the same as one that doesn't exist.
 */
export class LibrarySight {
  private readonly all: ReadonlyMap<string, StoredFolder>;
  private readonly user;
  private readonly isOwner: boolean;
  /** The spaces, channels and groups that the person belongs to. */
  private readonly belongings: ReadonlySet<string>;

  constructor(
    private readonly context: ServiceContext,
    private readonly viewer: Viewer,
  ) {
    const { userId, orgId } = viewer;
    this.all = new Map(foldersOfOrg(context.db, orgId).map((folder) => [folder.id, folder]));
    this.user = userById(context, userId);
    this.isOwner = this.user?.roles?.some(({ role }) => role === 'Org Owner') ?? false;
    const places = context.db.all<{ place_id: string }>(
      'SELECT place_id FROM memberships WHERE user_id = ?',
      userId,
    );
    this.belongings = new Set([
      ...places.map(({ place_id }) => place_id),
      ...groupIdsOfUser(context, userId),
    ]);
  }

  get folders(): readonly StoredFolder[] {
    return [...this.all.values()].filter(({ id }) => this.sees(id));
  }

  /** The folder and all above it, from the top down. */
  chainOf(folderId: string | null): readonly StoredFolder[] {
    const folder = this.all.get(folderId ?? '');
    return folder ? [...this.chainOf(folder.parentId), folder] : [];
  }

  pathOf(folderId: string | null): readonly LibraryPathEntry[] {
    return this.chainOf(folderId).map(({ id, name }) => ({ id, name }));
  }

  /** Whether the rules of a folder and of all folders above it let the person in. The root is open to everybody. */
  sees(folderId: string | null): boolean {
    const chain = this.chainOf(folderId);
    const exists = folderId === null || chain.length > 0;
    return this.user !== undefined && exists && chain.every(({ access }) => this.isAdmitted(access));
  }

  isAdmitted(access: LibraryFolderAccess | null): boolean {
    if (this.isOwner || access === null) {
      return true;
    }
    if (access.audienceType === 'EveryoneExceptGuests') {
      return !isOutsider(this.user);
    }
    const { spaceIds, channelIds, userGroupIds, userIds } = access;
    return (
      userIds.includes(this.viewer.userId) ||
      [...spaceIds, ...channelIds, ...userGroupIds].some((id) => this.belongings.has(id))
    );
  }

  /** Whether the person may change what they see. */
  get isManager(): boolean {
    const org = orgById(this.context, this.viewer.orgId);
    const choice = {
      groups: org.fileLibraryManagerGroups,
      userIds: org.fileLibraryManagerUserIds,
      userGroupIds: org.fileLibraryManagerUserGroupIds,
    };
    return isOwnerOrAdmin(this.user) || isChosenUser(this.context, this.viewer.userId, choice);
  }

  /** Whether the person knows a space, channel, group or person that a rule names. */
  knows(type: LibraryAccessEntry['type'], id: string): boolean {
    const { db } = this.context;
    const { orgId, userId } = this.viewer;
    if (this.belongings.has(id) || id === userId) {
      return true;
    }
    if (isOutsider(this.user) || type === 'Space') {
      return false;
    }
    const inOrg = {
      Channel: `SELECT 1 FROM chats WHERE id = ? AND org_id = ? AND type = 'Public' AND archived_at IS NULL`,
      UserGroup: 'SELECT 1 FROM user_groups WHERE id = ? AND org_id = ?',
      User: 'SELECT 1 FROM users WHERE id = ? AND org_id = ? AND removed_at IS NULL',
    };
    return db.get(inOrg[type], id, orgId) !== undefined;
  }

  folder(id: string): StoredFolder {
    const folder = this.all.get(id);
    if (!folder || !this.sees(id)) {
      throw nothingThere();
    }
    return folder;
  }

  findFile(id: string): StoredLibraryFile | undefined {
    const file = libraryFileById(this.context.db, id);
    return file?.orgId === this.viewer.orgId && this.sees(file.folderId) ? file : undefined;
  }

  file(id: string): StoredLibraryFile {
    const file = this.findFile(id);
    if (!file) {
      throw nothingThere();
    }
    return file;
  }

  /** The ids of the files whose names a search finds. */
  filesNamed(search: string): readonly string[] {
    return findLibraryFiles(
      this.context.db,
      `org_id = ? AND is_named(record ->> 'fileName', ?)`,
      this.viewer.orgId,
      search,
    )
      .filter(({ folderId }) => this.sees(folderId))
      .map(({ id }) => id);
  }

  /** For a change in a folder: 404 for whoever doesn't see it, 403 for whoever may not change it. */
  requireManaged(folderId: string | null): void {
    if (!this.sees(folderId)) {
      throw nothingThere();
    }
    if (!this.isManager) {
      throw refusal('NotManager');
    }
  }
}
