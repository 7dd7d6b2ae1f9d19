import { isOutsider } from '@common/people/is-outsider';
import { MemberRole } from '@common/people/member-roles';

import { Caller } from '../../accounts/caller';
import { ServiceContext } from '../../core/context';
import { isListed } from '../../groups/user-groups';
import { orgById } from '../../orgs/orgs';
import { userById } from '../../people/users';

/** Whether the org lets somebody with this role in the channel notify people who snoozed. */
export function mayForceNotification(
  context: ServiceContext,
  { userId, orgId }: Caller,
  role: MemberRole,
): boolean {
  const org = orgById(context, orgId);
  const user = userById(context, userId);
  const hasRole = (name: string) => user?.roles?.some((one) => one.role === name) === true;
  const groups = org.forceNotificationUserGroups;
  return (groups?.length ? groups : (['OrgOwners'] as const)).some((group) => {
    switch (group) {
      case 'OrgOwners':
        return hasRole('Org Owner');
      case 'OrgAdmins':
        return hasRole('Org Admin');
      case 'ChannelOwners':
        return role === 'Owner';
      case 'Members':
        return !isOutsider(user);
      case 'GuestUsers':
        return user?.isGuestUser === true;
      case 'ConnectedUsers':
        return user?.isConnectedUser === true;
      case 'SpecificUsers':
        return isListed(context, userId, org.forceNotificationUserIds, org.forceNotificationUserGroupIds);
    }
  });
}
