import { Component, computed, inject, input } from '@angular/core';

import { MembersDialogs } from '@client/chat/members/members-dialogs';
import { PlaceRights } from '@client/chat/members/roles/role-rules';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { membershipOf } from '@client/chat/store/members/members';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { Space } from '@common/protocol/chat-records';
import { Permission } from '@common/protocol/permission';

import { ManagedPlace } from './managed-place';
import { MemberManagementComponent } from './member-management.component';

/** The members page in the settings of a space. */
@Component({
  selector: 'halvio-space-members',
  imports: [MemberManagementComponent],
  template: `<halvio-member-management [place]="this" />`,
  styles: ':host { display: contents }',
})
export class SpaceMembersComponent implements ManagedPlace {
  readonly space = input.required<Space>();

  private readonly auth = inject(AuthFacade);
  private readonly store = inject(HalvioFacade);
  private readonly dialogs = inject(MembersDialogs);

  readonly kind = 'Space';
  readonly members = this.space;

  private readonly canEditMembers = this.onSpace(Permission.UpdateSpaceMembership);
  private readonly canEditRoles = this.onSpace(Permission.UpdateSpaceMembershipRole);
  private readonly canCreateHalvioRequests = this.onSpace(Permission.CreateHalvioRequests);
  private readonly canEditMembersFromOrg = this.inOrg(Permission.UpdateSpaceMembership);
  private readonly canEditRolesFromOrg = this.inOrg(Permission.UpdateSpaceMembershipRole);
  readonly rights = computed((): PlaceRights => ({
    ownRole: membershipOf(this.space().memberships, this.auth.currentUserId())?.role,
    canEditMembers: this.canEditMembers(),
    canEditRoles: this.canEditRoles(),
    canCreateRequests: this.canCreateHalvioRequests(),
    canEditMembersFromAbove: this.canEditMembersFromOrg(),
    canEditRolesFromAbove: this.canEditRolesFromOrg(),
  }));

  readonly removeMember = this.store.removeSpaceMember;
  readonly setRole = this.store.setSpaceMembershipRole;
  readonly request = this.store.createSpaceRequest;
  readonly removeGroup = this.store.removeSpaceUserGroup;
  readonly setGroupRole = this.store.setSpaceUserGroupRole;

  openAddMembers(): void {
    this.dialogs.addToSpace(this.space().id);
  }

  private onSpace(permission: Permission) {
    return this.auth.hasScopedPermission(this.space, permission);
  }

  private inOrg(permission: Permission) {
    return this.auth.hasScopedPermission(this.auth.currentOrgId, permission);
  }
}
