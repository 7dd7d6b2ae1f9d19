import { Component, computed, inject } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { BasePageComponent } from '@client/core/facade/base-page.component';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';

import { HalvioDataState } from '../../screen-state/halvio-data-state';
import { HalvioFacade } from '../../store/halvio-facade';
import { isLive } from '../../store/members/members';
import { AddMembersComponent, GrowingPlace } from './add-members.component';
import { missingFrom } from './missing-members';

export interface ChannelAddMembersData {
  readonly channelId: string;
}

/** Adds people and groups of a space to one of its channels. */
@Component({
  selector: 'halvio-channel-add-members',
  imports: [AddMembersComponent],
  template: `
    <halvio-add-members [place]="this">
      @if (isWholeSpaceIn()) {
        <p>Everybody in this space is here already. Add others to the space first.</p>
      }
    </halvio-add-members>
  `,
  styles: `
    p {
      margin: 8px 0 0;
      color: var(--color-text-secondary);
      font: var(--type-second-line);
    }
  `,
})
export class ChannelAddMembersComponent extends BasePageComponent implements GrowingPlace {
  private readonly data = inject(HalvioDataState);
  private readonly store = inject(HalvioFacade);
  private readonly users = inject(UsersFacade);
  private readonly allGroups = inject(UserGroupsFacade).sortedGroups;

  readonly id = inject<ChannelAddMembersData>(MAT_DIALOG_DATA).channelId;
  readonly kind = 'Channel';
  readonly members = computed(() => this.data.channelMap().get(this.id));
  private readonly space = computed(() => this.store.spaceMap().get(this.members()?.spaceId ?? ''));
  private readonly spaceMembers = computed(() =>
    (this.space()?.memberships ?? []).filter(isLive).map(({ user }) => user),
  );
  readonly people = computed(() =>
    this.spaceMembers().flatMap(({ id }) => this.users.usersMap().get(id) ?? []),
  );
  readonly groups = computed(() => {
    const ofSpace = new Set(this.space()?.userGroups?.map(({ id }) => id));
    return this.allGroups().filter(({ id }) => ofSpace.has(id));
  });
  /** Whether the whole space is in the channel already, so that the field would find nobody. */
  protected readonly isWholeSpaceIn = computed(() => {
    const people = this.spaceMembers();
    return people.length > 0 && !missingFrom(this.members(), [...people, ...this.groups()]).length;
  });

  readonly addMembers = this.store.addMembers;
  readonly addGroups = this.store.assignChannelUserGroups;

  constructor() {
    super();
    this.data.registerChannelDialog(this.id, inject<MatDialogRef<unknown>>(MatDialogRef));
  }

  protected override initializePageData(): void {
    this.users.loadUsersByIds(this.spaceMembers().map(({ id }) => id));
  }
}
