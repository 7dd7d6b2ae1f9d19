import { isAllowedMember } from '@common/people/is-allowed-member';
import { SpaceMembershipRole, SpacePermissionGroup } from '@common/protocol/chat-enums';
import { Space, SpaceMembership } from '@common/protocol/chat-records';

import { membershipOf } from '../../store/members/members';

/** Who is allowed to do something in a space. */
export interface AllowedGroup {
  readonly group: SpacePermissionGroup | undefined;
  readonly userIds?: readonly string[];
  readonly userGroupIds?: readonly string[];
}

export function isMembershipPartOfAllowedGroups(
  membership: Pick<SpaceMembership, 'role' | 'user'> | undefined,
  { group, userIds, userGroupIds }: AllowedGroup,
  ownGroupIds: ReadonlySet<string>,
): boolean {
  if (!membership) {
    return false;
  }
  const { role, user } = membership;
  const isAdmin = role === SpaceMembershipRole.Administrator || role === SpaceMembershipRole.Owner;
  switch (group) {
    case SpacePermissionGroup.Everyone:
      return true;
    case SpacePermissionGroup.EveryoneExceptGuests:
      return role !== SpaceMembershipRole.Guest;
    case SpacePermissionGroup.Admins:
      return isAdmin;
    case SpacePermissionGroup.AdminsAndSpecificUsers:
      return isAdmin || isAllowedMember(user.id, ownGroupIds, userIds, userGroupIds);
    default:
      return false;
  }
}

export interface Person {
  readonly userId: string | undefined;
  readonly groupIds: ReadonlySet<string>;
}

const isAllowed =
  (deed: 'CreateChannels' | 'BrowsePublicChannels') =>
  (space: Omit<Space, 'id'>, { userId, groupIds }: Person): boolean =>
    isMembershipPartOfAllowedGroups(
      membershipOf(space.memberships, userId),
      {
        group: space[`groupsThatCan${deed}`],
        userIds: space[`userIdsThatCan${deed}`],
        userGroupIds: space[`userGroupIdsThatCan${deed}`],
      },
      groupIds,
    );

export const canCreateChannelsIn = isAllowed('CreateChannels');
export const canBrowseChannelsIn = isAllowed('BrowsePublicChannels');
