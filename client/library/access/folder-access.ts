import {
  AudienceEntry,
  audienceIdsByKind,
  resolveAudienceEntries,
} from '@client/orgs/audience/audience-entry';
import { LibraryFolder, LibraryFolderAccess } from '@common/protocol/library-records';

/** Who may see a folder, as people choose it. The service knows no rule for everyone. */
export type LibraryAccessMode = 'Everyone' | 'EveryoneExceptGuests' | 'Specific';

/** The spaces, channels, groups and people of the folder's rule. Those that the reader may not see stand there as well. */
export function accessSelection({ id, access, accessSummary }: LibraryFolder): readonly AudienceEntry[] {
  if (access?.audienceType !== 'Specific') {
    return [];
  }
  const named = accessSummary
    .filter(({ folderId }) => folderId === id)
    .flatMap(({ entries }) => entries)
    .flatMap(({ type: kind, id, name }) => (name ? { kind, id, name } : []));
  return resolveAudienceEntries(
    {
      Space: access.spaceIds,
      Channel: access.channelIds,
      UserGroup: access.userGroupIds,
      User: access.userIds,
    },
    named,
  );
}

export const toFolderAccess = (
  mode: LibraryAccessMode,
  selected: readonly AudienceEntry[],
): LibraryFolderAccess | null =>
  mode === 'Everyone'
    ? null
    : { audienceType: mode, ...audienceIdsByKind(mode === 'Specific' ? selected : []) };

/**
 * What the person has changed in the rule since `before`, laid over the rule as it is `now`. Nothing if somebody else has
 * chosen another kind of audience meanwhile.
 */
export function mergedAccess(
  before: LibraryFolderAccess | null,
  wanted: LibraryFolderAccess | null,
  now: LibraryFolderAccess | null,
): LibraryFolderAccess | null | undefined {
  if (before?.audienceType !== now?.audienceType) {
    return undefined;
  }
  if (wanted?.audienceType !== 'Specific' || now?.audienceType !== 'Specific') {
    return wanted;
  }
  const idsOf = (list: (typeof ID_LISTS)[number]) => {
    const [earlier, chosen] = [new Set(before?.[list]), new Set(wanted[list])];
    const left = (now[list] ?? []).filter((id) => chosen.has(id) || !earlier.has(id));
    return [...new Set([...left, ...[...chosen].filter((id) => !earlier.has(id))])];
  };
  return {
    audienceType: 'Specific',
    spaceIds: idsOf('spaceIds'),
    channelIds: idsOf('channelIds'),
    userGroupIds: idsOf('userGroupIds'),
    userIds: idsOf('userIds'),
  };
}

const ID_LISTS = ['spaceIds', 'channelIds', 'userGroupIds', 'userIds'] as const;

/** Whether both let the same people in. The order of ids doesn't matter. */
export const isSameAccess = (a: LibraryFolderAccess | null, b: LibraryFolderAccess | null): boolean =>
  a?.audienceType === b?.audienceType &&
  ID_LISTS.every((list) => {
    const [ids, others] = [new Set(a?.[list]), new Set(b?.[list])];
    return ids.size === others.size && [...ids].every((id) => others.has(id));
  });
