/*
 * Decides from a space's setting, the person's membership and their user groups whether they may
 * create channels there. Without a user id the answer is no, whatever the setting.
 */
import { SpaceMembershipRole, SpacePermissionGroup } from '@client/core/records/chat-enums';
import { Space } from '@client/core/records/chat-records';

/** Who wants to create a channel. */
export interface ChannelCreator {
  readonly userId: string | undefined;
  readonly isConnectedUser: boolean;
  readonly userGroupIds: ReadonlySet<string>;
}

const ADMIN_ROLES: readonly (SpaceMembershipRole | undefined)[] = [
  SpaceMembershipRole.Owner,
  SpaceMembershipRole.Administrator,
];

/** Whether somebody may create channels in a space. The service checks it too. */
export function mayCreateChannels(
  space: Omit<Space, 'id'>,
  { userId, isConnectedUser, userGroupIds }: ChannelCreator,
): boolean {
  if (!userId) {
    return false;
  }
  // An ended membership is skipped, so a former administrator keeps no rights from it.
  const membership = space.memberships?.find(
    ({ user, endedDateTime }) => user.id === userId && !endedDateTime,
  );
  const isAdmin = ADMIN_ROLES.includes(membership?.role);
  switch (space.groupsThatCanCreateChannels) {
    case SpacePermissionGroup.Everyone:
      return true;
    case SpacePermissionGroup.EveryoneExceptGuests:
      return !isConnectedUser;
    case SpacePermissionGroup.Admins:
      return isAdmin;
    case SpacePermissionGroup.AdminsAndSpecificUsers:
      // One of the three is enough: an admin role, being listed by id, or a shared user group.
      return (
        isAdmin ||
        Boolean(space.userIdsThatCanCreateChannels?.includes(userId)) ||
        Boolean(space.userGroupIdsThatCanCreateChannels?.some((id) => userGroupIds.has(id)))
      );
    // A setting that is absent or unknown here denies the right.
    default:
      return false;
  }
}
