import { Component, computed, inject, input } from '@angular/core';

import { MembersDialogs } from '@client/chat/members/members-dialogs';
import { PlaceRights } from '@client/chat/members/roles/role-rules';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { membershipOf } from '@client/chat/store/members/members';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { InternalChat } from '@common/protocol/chat-records';
import { Permission } from '@common/protocol/permission';

import { ManagedPlace } from './managed-place';
import { MemberManagementComponent } from './member-management.component';

/** The members page in the settings of a channel. */
@Component({
  selector: 'halvio-channel-member-settings',
  imports: [MemberManagementComponent],
  template: `<halvio-member-management [place]="this" />`,
  styles: ':host { display: contents }',
})
export class ChannelMemberSettingsComponent implements ManagedPlace {
  readonly channel = input.required<InternalChat>();

  private readonly auth = inject(AuthFacade);
  private readonly store = inject(HalvioFacade);
  private readonly dialogs = inject(MembersDialogs);

  readonly kind = 'Channel';
  readonly members = this.channel;

  private readonly spaceId = computed(() => this.channel().spaceId);
  private readonly canEditMembers = this.onChannel(Permission.UpdateChannelMembership);
  private readonly canEditRoles = this.onChannel(Permission.UpdateChannelMembershipRole);
  private readonly canCreateRequests = this.onChannel(Permission.CreateHalvioRequests);
  private readonly canEditMembersFromSpace = this.auth.hasScopedPermission(
    this.spaceId,
    Permission.UpdateChannelMembership,
  );
  private readonly canEditRolesFromSpace = this.auth.hasScopedPermission(
    this.spaceId,
    Permission.UpdateChannelMembershipRole,
  );
  readonly rights = computed((): PlaceRights => ({
    ownRole: membershipOf(this.channel().memberships, this.auth.currentUserId())?.role,
    canEditMembers: this.canEditMembers(),
    canEditRoles: this.canEditRoles(),
    canCreateRequests: this.canCreateRequests(),
    canEditMembersFromAbove: this.canEditMembersFromSpace(),
    canEditRolesFromAbove: this.canEditRolesFromSpace(),
  }));

  readonly removeMember = this.store.removeUser;
  readonly setRole = this.store.setMembershipRole;
  readonly request = this.store.createChannelRequest;
  readonly removeGroup = this.store.removeChannelUserGroup;
  readonly setGroupRole = this.store.setChannelUserGroupRole;

  openAddMembers(): void {
    this.dialogs.addToChannel(this.channel().id);
  }

  private onChannel(permission: Permission) {
    return this.auth.hasScopedPermission(this.channel, permission);
  }
}
