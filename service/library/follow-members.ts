import { ServiceContext } from '../core/context';
import { Work, tellUsers } from '../core/work';
import type { PeopleExtension } from '../people/people-extension';
import { foldersOfOrg } from './library';

/** Tells people whose memberships change that they may see other folders now. */
export function followMembers({ db }: ServiceContext): PeopleExtension {
  const tell = (work: Work, orgId: string, id: string, userIds: readonly string[]) => {
    const named = foldersOfOrg(db, orgId).filter(
      ({ access }) =>
        access && [...access.spaceIds, ...access.channelIds, ...access.userGroupIds].includes(id),
    );
    named.forEach((folder) =>
      tellUsers(work, userIds, { type: 'LibraryAccessChanged', orgId, folderId: folder.id }),
    );
  };
  return {
    usersAdded: (work, orgId, userIds) => tellUsers(work, userIds, { type: 'LibraryAccessChanged', orgId }),
    groupMembersChanged: (work, { orgId, groupId, addedUserIds, removedUserIds }) =>
      tell(work, orgId, groupId, [...addedUserIds, ...removedUserIds]),
    placeMembersChanged: (work, { orgId, id }, userIds) => tell(work, orgId, id, userIds),
  };
}
