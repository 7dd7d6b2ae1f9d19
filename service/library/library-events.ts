import type { LibrarySocketMessage } from '@common/protocol/library-records';

import { Work, tellUsers } from '../core/work';
import { hasRule } from './library';
import { LibrarySight } from './library-sight';

/** The people who are online and see the folder, as they do at this moment. */
export function readersOf({ context }: Work, orgId: string, folderId: string | null): readonly string[] {
  const online = [...context.events.onlineUserIds(orgId)];
  // Most folders are open to everybody, and asking for each person takes long where thousands are online.
  return hasRule(context.db, folderId)
    ? online.filter((userId) => new LibrarySight(context, { userId, orgId }).sees(folderId))
    : online;
}

/** Tells whoever sees these folders that something in them has changed. */
export function tellContentsChanged(
  work: Work,
  orgId: string,
  ...folderIds: readonly (string | null)[]
): void {
  for (const folderId of new Set(folderIds)) {
    tellUsers(work, readersOf(work, orgId, folderId), {
      type: 'LibraryFolderContentsChanged',
      orgId,
      folderId,
    });
  }
}

/** Everybody in the org asks again what they may see. The event says no more than that. */
export const tellAccessChanged = ({ publish }: Work, orgId: string, folderId?: string): void =>
  publish({ orgId }, { type: 'LibraryAccessChanged', orgId, ...(folderId && { folderId }) });

export const tellFileChanged = (
  work: Work,
  orgId: string,
  readers: readonly string[],
  libraryFileId: string,
  isDeleted = false,
): void =>
  tellUsers(work, readers, {
    type: 'LibraryFileChanged',
    orgId,
    libraryFileId,
    isDeleted,
  } satisfies LibrarySocketMessage);
