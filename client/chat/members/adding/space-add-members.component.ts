/*
 * Fits a space to the shared form for adding members. The component passes itself to that form as
 * the place, so its fields are what the form works with: who is there already, who can be chosen,
 * and the store's own methods for adding. The id comes from the data the dialog was opened with,
 * and the present members are looked up by it in the store.
 */
import { Component, computed, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { BasePageComponent } from '@client/core/facade/base-page.component';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';

import { HalvioDataState } from '../../screen-state/halvio-data-state';
import { HalvioFacade } from '../../store/halvio-facade';
import { AddMembersComponent, GrowingPlace } from './add-members.component';

export interface SpaceAddMembersData {
  readonly spaceId: string;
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

  readonly id = inject<SpaceAddMembersData>(MAT_DIALOG_DATA).spaceId;
  readonly kind = 'Space';
  /**
   * Undefined as long as the store has no space with this id.
   */
  readonly members = computed(() => this.store.spaceMap().get(this.id));

  /** Leaves out people of connected orgs, who are added through the group of their connection. */
  readonly people = computed(() => this.users.users().filter(({ isConnectedUser }) => !isConnectedUser));
  readonly groups = inject(UserGroupsFacade).sortedGroups;

  readonly addMembers = this.store.addSpaceMembers;
  readonly addGroups = this.store.assignSpaceUserGroups;

  constructor() {
    super();
    // Files the reference of this dialog in the screen state under the space's id.
    this.data.registerSpaceDialog(this.id, inject<MatDialogRef<unknown>>(MatDialogRef));
  }

  protected override initializePageData(): void {
    // A toast reports a failure.
    this.users.loadAllUsers().catch(() => undefined);
  }
}
