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

export interface ChannelAddMembersData {
  /** The channel to add people to; that of the address if none is given. */
  readonly channelId?: string;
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

  /** Read once, so that the dialog stays with this channel when the window goes to another one. */
  private readonly channelId =
    inject<ChannelAddMembersData>(MAT_DIALOG_DATA).channelId ?? this.data.currentChannelId() ?? '';

  readonly kind = 'Channel';
  readonly members = computed(() => this.data.channelMap().get(this.channelId));
  private readonly space = computed(() => this.store.spaceMap().get(this.members()?.spaceId ?? ''));
  private readonly spaceMemberIds = computed(() => memberIds(this.space()?.memberships));

  private readonly missingIds = computed(() => {
    const present = new Set(memberIds(this.members()?.memberships));
    return this.spaceMemberIds().filter((id) => !present.has(id));
  });
  readonly people = computed(() => {
    const users = this.users.usersMap();
    return this.missingIds()
      .flatMap((id) => users.get(id) ?? [])
      .filter(({ userType }) => userType === UserType.Internal || userType === UserType.IntegrationBot);
  });
  readonly groups = computed(() => {
    const ofSpace = new Set(this.space()?.userGroups?.map(({ id }) => id));
    const present = new Set(this.members()?.userGroups?.map(({ id }) => id));
    return this.allGroups().filter(({ id }) => ofSpace.has(id) && !present.has(id));
  });
  /** Whether the whole space is in the channel already, so that the field would find nobody. */
  protected readonly isWholeSpaceIn = computed(
    () => this.spaceMemberIds().length > 0 && !this.missingIds().length && !this.groups().length,
  );

  constructor() {
    super();
    this.data.registerChannelDialog(this.channelId, inject<MatDialogRef<unknown>>(MatDialogRef));
  }

  addMembers(users: readonly User[]): Promise<void> {
    return this.store.addMembers(this.channelId, users);
  }

  addGroups(userGroups: readonly UserGroup[]): Promise<void> {
    return this.store.assignChannelUserGroups({ chatId: this.channelId, userGroups });
  }

  protected override initializePageData(): void {
    this.users.loadUsersByIds(this.spaceMemberIds());
  }
}
