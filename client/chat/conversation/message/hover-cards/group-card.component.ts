import { Component, OnInit, computed, inject, input, signal } from '@angular/core';

import { UserGroupUtils } from '@client/orgs/groups/user-group-utils';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { PrincipalMatches } from '@client/orgs/principals/principal-matches';
import { UserGroupDetailsFlyoutComponent } from '@client/orgs/user-card/user-group-details-flyout.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { GroupType, UserGroup } from '@common/protocol/people-records';

import { ChannelMentionGroupsFacade, asUserGroup } from '../../../mentions/channel-mention-groups.facade';
import { HalvioDataState } from '../../../screen-state/halvio-data-state';

/** A user group that a message mentions, with its people in the channel. */
@Component({
  selector: 'halvio-group-card',
  imports: [UserGroupDetailsFlyoutComponent],
  template: `
    <halvio-user-group-details-flyout
      [name]="group()?.name ?? label()"
      [membersSummary]="match()?.secondaryValue ?? ''"
      [svgIcon]="match()?.svgIcon"
      [svgIconClass]="match()?.svgIconClass"
      [avatarUrl]="match()?.avatarUrl"
      [avatarColor]="match()?.avatarColor"
      [avatarShape]="match()?.avatarShape"
      [isSystemGroup]="isSystemGroup()"
      [systemTooltip]="systemTooltip()"
      [membersInChannel]="members()"
      [loading]="isLoading()"
      [deleted]="!group() && !isLoading() && groups.loadedGroups()"
    />
  `,
  styles: `
    :host {
      display: block;
      width: 312px;
    }
  `,
})
export class GroupCardComponent implements OnInit {
  readonly groupId = input.required<string>();
  /** What the message calls it. */
  readonly label = input.required<string>();
  readonly chatId = input.required<string>();

  protected readonly groups = inject(UserGroupsFacade);
  private readonly channelGroups = inject(ChannelMentionGroupsFacade);
  private readonly matches = inject(PrincipalMatches);
  private readonly users = inject(UsersFacade);
  private readonly chats = inject(HalvioDataState);

  protected readonly isLoading = signal(true);
  /** Threads have the groups of their channel. */
  private readonly channelId = computed(
    () => this.chats.channelMap().get(this.chatId())?.parentChannelId ?? this.chatId(),
  );
  private readonly inChannel = computed(() =>
    this.channelGroups
      .channelGroupsMap()
      .get(this.channelId())
      ?.groups.find(({ id }) => id === this.groupId()),
  );
  protected readonly group = computed((): UserGroup | undefined => {
    const represented = this.inChannel();
    return this.groups.groupsMap().get(this.groupId()) ?? (represented && asUserGroup(represented));
  });
  protected readonly match = computed(() => {
    const group = this.group();
    return group && this.matches.ofGroup(group);
  });
  protected readonly isSystemGroup = computed(() => {
    const type = this.group()?.groupType;
    return type !== undefined && type !== GroupType.Static;
  });
  protected readonly systemTooltip = computed(() => {
    const type = this.group()?.groupType;
    return type ? UserGroupUtils.systemGroupTooltip(type) : '';
  });
  protected readonly members = computed(() =>
    (this.inChannel()?.representedMemberUserIds ?? []).flatMap((id) => this.users.usersMap().get(id) ?? []),
  );

  async ngOnInit(): Promise<void> {
    // Groups or members that can't be loaded are missing on the card.
    await Promise.allSettled([this.groups.loadGroups(), this.channelGroups.ensureLoaded(this.channelId())]);
    this.users.loadUsersByIds(this.inChannel()?.representedMemberUserIds ?? []);
    this.isLoading.set(false);
  }
}
