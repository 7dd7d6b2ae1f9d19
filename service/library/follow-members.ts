/*
 * Turns changes to people, roles and memberships into LibraryAccessChanged events for the users
 * concerned. It returns a PeopleExtension whose callbacks look through the stored folder rules
 * when they're called. Changes to one place reach just the folders that name it, while changes to
 * a person's standing count for every folder with a rule.
 */
import type { LibraryFolderAccess } from '@common/protocol/library-records';

import { ServiceContext } from '../core/context';
import { Work, tellUsers } from '../core/work';
import type { PeopleExtension } from '../people/people-extension';
import { foldersOfOrg } from './library';

/** Tells people whose roles or memberships change that they may see other folders now. */
export function followMembers({ db }: ServiceContext): PeopleExtension {
  const tell = (
    work: Work,
    orgId: string,
    userIds: readonly string[],
    isConcerned: (access: LibraryFolderAccess) => boolean,
  ) =>
    foldersOfOrg(db, orgId)
      .filter(({ access }) => access && isConcerned(access))
      .forEach(({ id: folderId }) =>
        tellUsers(work, userIds, { type: 'LibraryAccessChanged', orgId, folderId }),
      );
  // Spaces, channels and groups share this helper, so the id is looked for in all three lists.
  // Folders without a rule are passed over by tell.
  const tellNamed = (work: Work, orgId: string, placeId: string, userIds: readonly string[]) =>
    tell(work, orgId, userIds, ({ spaceIds, channelIds, userGroupIds }) =>
      [...spaceIds, ...channelIds, ...userGroupIds].includes(placeId),
    );
  const tellOfAll = (work: Work, orgId: string, userIds: readonly string[]) => {
    // Also where no folder has a rule, since they may manage the library now, or no longer.
    tellUsers(work, userIds, { type: 'LibraryAccessChanged', orgId });
    tell(work, orgId, userIds, () => true);
  };
  return {
    usersAdded: tellOfAll,
    usersRestricted: tellOfAll,
    rolesChanged: tellOfAll,
    // Those removed are told as well as those added, since they may lose folders that they have
    // open.
    groupMembersChanged: (work, { orgId, groupId, addedUserIds, removedUserIds }) =>
      tellNamed(work, orgId, groupId, [...addedUserIds, ...removedUserIds]),
    placeMembersChanged: (work, { orgId, id }, userIds) => tellNamed(work, orgId, id, userIds),
  };
}
