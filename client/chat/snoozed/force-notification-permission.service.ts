import { Service, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { CurrentUserGroupsFacade } from '@client/orgs/groups/current-user-groups.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { isOutsider } from '@common/people/is-outsider';
import { InternalChatMemberRole } from '@common/protocol/chat-enums';
import { ChatMembership } from '@common/protocol/chat-records';
import { ForceNotificationUserGroup } from '@common/protocol/people-records';

/** Whether the org lets this person notify people who have snoozed. The service checks it again. */
@Service()
export class ForceNotificationPermissionService {
  private readonly auth = inject(AuthFacade);
  private readonly users = inject(UsersFacade);
  private readonly ownGroups = inject(CurrentUserGroupsFacade);
  private readonly settings = inject(OrgsFacade).forceNotificationSettings;

  canForceNotify(memberships: readonly ChatMembership[]): boolean {
    const userId = this.auth.currentUserId() ?? '';
    const user = this.users.usersMap().get(userId);
    if (!user) {
      return false;
    }
    const settings = this.settings();
    const groups = settings?.forceNotificationUserGroups ?? [];
    const matches: Readonly<Record<ForceNotificationUserGroup, () => boolean | undefined>> = {
      OrgOwners: () => user.isOwner,
      OrgAdmins: () => user.isAdmin,
      ChannelOwners: () =>
        memberships.some((one) => one.user.id === userId && one.role === InternalChatMemberRole.Owner),
      Members: () => !isOutsider(user),
      GuestUsers: () => user.isGuestUser,
      ConnectedUsers: () => user.isConnectedUser,
      SpecificUsers: () =>
        settings?.forceNotificationUserIds.includes(userId) ||
        settings?.forceNotificationUserGroupIds.some((id) => this.ownGroups.groupIds().has(id)),
    };
    return groups.length > 0 ? groups.some((group) => matches[group]?.()) : user.isOwner;
  }
}
