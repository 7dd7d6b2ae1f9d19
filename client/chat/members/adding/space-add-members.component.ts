import { Component, computed, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { BasePageComponent } from '@client/core/facade/base-page.component';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { User, UserGroup, UserType } from '@common/protocol/people-records';

import { HalvioDataState } from '../../screen-state/halvio-data-state';
import { HalvioFacade } from '../../store/halvio-facade';
import { memberIds } from '../../store/members/members';
import { AddMembersComponent, GrowingPlace } from './add-members.component';

export interface SpaceAddMembersData {
  /** The space to add people to; the current one if none is given. */
  readonly spaceId?: string;
}

/** Adds people and groups of the org to a space. */
@Component({
  selector: 'halvio-space-add-members',
  imports: [AddMembersComponent],
  template: `<halvio-add-members [place]="this" />`,
})
export class SpaceAddMembersComponent extends BasePageComponent implements GrowingPlace {
  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly users = inject(UsersFacade);
  private readonly allGroups = inject(UserGroupsFacade).sortedGroups;

  /** Read once, so that the dialog stays with this space when the window goes to another one. */
  private readonly spaceId =
    inject<SpaceAddMembersData>(MAT_DIALOG_DATA).spaceId ?? this.data.currentSpaceId() ?? '';

  readonly kind = 'Space';
  readonly members = computed(() => this.store.spaceMap().get(this.spaceId));

  /** Leaves out people of connected orgs, who are added through the group of their connection. */
  readonly people = computed(() => {
    const present = new Set(memberIds(this.members()?.memberships));
    return this.users
      .users()
      .filter(
        ({ id, userType, isConnectedUser }) =>
          (userType === UserType.Internal || userType === UserType.IntegrationBot) &&
          !isConnectedUser &&
          !present.has(id),
      );
  });
  readonly groups = computed(() => {
    const present = new Set(this.members()?.userGroups?.map(({ id }) => id));
    return this.allGroups().filter(({ id }) => !present.has(id));
  });

  constructor() {
    super();
    this.data.registerSpaceDialog(this.spaceId, inject<MatDialogRef<unknown>>(MatDialogRef));
  }

  addMembers(users: readonly User[]): Promise<void> {
    return this.store.addSpaceMembers(this.spaceId, users);
  }

  addGroups(userGroups: readonly UserGroup[]): Promise<void> {
    return this.store.assignSpaceUserGroups({ spaceId: this.spaceId, userGroups });
  }

  protected override initializePageData(): void {
    // A toast reports a failure.
    this.users.loadAllUsers().catch(() => undefined);
  }
}
