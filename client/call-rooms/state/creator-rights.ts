/*
 * Reduces a person's roles to an owner flag and an admin flag, then passes them with the user,
 * their groups and the org's creator settings to the shared isChosen check, whose answer is
 * returned unchanged.
 */
import { callRoomCreatorSettingsOf } from '@client/orgs/org/org-settings';
import { isChosen } from '@common/people/is-chosen';
import { AuthMember } from '@common/protocol/auth-records';
import { Roles, User } from '@common/protocol/people-records';

interface Person {
  readonly user: User;
  readonly roles: AuthMember['roles'] | undefined;
  readonly groupIds: ReadonlySet<string>;
}

/** Whether the org lets its member make call rooms. */
export function mayCreateRooms(
  settings: ReturnType<typeof callRoomCreatorSettingsOf>,
  { user, roles, groupIds }: Person,
): boolean {
  // Missing roles count as holding neither role, so both flags are then false.
  const has = (role: Roles) => roles?.some(({ role_id }) => role_id === role) ?? false;
  return isChosen(
    {
      groups: settings.callRoomCreatorGroups,
      userIds: settings.callRoomCreatorUserIds,
      userGroupIds: settings.callRoomCreatorUserGroupIds,
    },
    { ...user, isOwner: has(Roles.OrgOwner), isAdmin: has(Roles.OrgAdmin), groupIds },
  );
}
