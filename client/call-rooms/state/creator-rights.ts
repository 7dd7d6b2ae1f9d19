import { AuthMember } from '@client/core/records/auth-records';
import { CallRoomCreatorGroup, Roles, User } from '@client/core/records/people-records';
import { callRoomCreatorSettingsOf } from '@client/orgs/org/org-settings';
import { isAllowedMember } from '@common/people/is-allowed-member';
import { isOutsider } from '@common/people/is-outsider';

interface Person {
  readonly user: User;
  readonly roles: AuthMember['roles'] | undefined;
  readonly groupIds: ReadonlySet<string>;
}

/** Whether the org lets its member make call rooms. Guests and people of connected orgs never may. */
export function mayCreateRooms(
  settings: ReturnType<typeof callRoomCreatorSettingsOf>,
  { user, roles, groupIds }: Person,
): boolean {
  const has = (role: Roles) => roles?.some(({ role_id }) => role_id === role) ?? false;
  const isIn: Readonly<Record<CallRoomCreatorGroup, () => boolean>> = {
    OrgOwners: () => has(Roles.OrgOwner),
    OrgAdmins: () => has(Roles.OrgAdmin),
    Members: () => true,
    SpecificUsers: () =>
      isAllowedMember(
        user.id,
        groupIds,
        settings.callRoomCreatorUserIds,
        settings.callRoomCreatorUserGroupIds,
      ),
  };
  return !isOutsider(user) && settings.callRoomCreatorGroups.some((group) => isIn[group]?.());
}
