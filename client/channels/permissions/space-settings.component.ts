import { Component, inject, input } from '@angular/core';

import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { SpacePermissionGroup } from '@common/protocol/chat-enums';
import { Space } from '@common/protocol/chat-records';
import { Permission } from '@common/protocol/permission';

import { GroupPermissionsComponent } from './group-permissions.component';
import { permittedPeople } from './permitted-people';
import { rulesForm } from './rules-form';

const rulesOf = (space?: Space) => ({
  groupsThatCanBrowsePublicChannels:
    space?.groupsThatCanBrowsePublicChannels ?? SpacePermissionGroup.Everyone,
  userIdsThatCanBrowsePublicChannels: space?.userIdsThatCanBrowsePublicChannels ?? [],
  userGroupIdsThatCanBrowsePublicChannels: space?.userGroupIdsThatCanBrowsePublicChannels ?? [],
  groupsThatCanCreateChannels: space?.groupsThatCanCreateChannels ?? SpacePermissionGroup.Everyone,
  userIdsThatCanCreateChannels: space?.userIdsThatCanCreateChannels ?? [],
  userGroupIdsThatCanCreateChannels: space?.userGroupIdsThatCanCreateChannels ?? [],
});

/** The page that sets who may browse and create channels in a space. */
@Component({
  selector: 'halvio-space-settings',
  imports: [GroupPermissionsComponent],
  template: `
    <halvio-group-permissions
      label="Choose who can browse public channels"
      mode="Space"
      [allowedUsers]="people()"
      [canEdit]="canEdit()"
      [(selectedOption)]="rules.groupsThatCanBrowsePublicChannels().value"
      [(selectedUserIds)]="rules.userIdsThatCanBrowsePublicChannels().value"
      [(selectedUserGroupIds)]="rules.userGroupIdsThatCanBrowsePublicChannels().value"
    />
    <hr />
    <halvio-group-permissions
      label="Choose who can create channels"
      mode="Space"
      [allowedUsers]="people()"
      [canEdit]="canEdit()"
      [(selectedOption)]="rules.groupsThatCanCreateChannels().value"
      [(selectedUserIds)]="rules.userIdsThatCanCreateChannels().value"
      [(selectedUserGroupIds)]="rules.userGroupIdsThatCanCreateChannels().value"
    />
  `,
  styleUrl: './permission-page.scss',
})
export class SpaceSettingsComponent {
  readonly space = input.required<Space>();

  private readonly store = inject(HalvioFacade);
  protected readonly canEdit = inject(AuthFacade).hasScopedPermission(this.space, Permission.EditSpace);
  protected readonly people = permittedPeople(this.space);

  protected readonly rules = rulesForm(this.space, rulesOf, this.store.updateSpace);
}
