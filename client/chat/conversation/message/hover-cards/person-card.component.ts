import { Component, OnInit, computed, inject, input } from '@angular/core';

import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { HalvioOnlineUserFacade } from '@client/orgs/presence/halvio-online-user.facade';
import { UserDetailsFlyoutComponent } from '@client/orgs/user-card/user-details-flyout.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { SpaceMembershipRole } from '@common/protocol/chat-enums';

import { ChatSectionUtils } from '../../../screen-state/chat-section-utils';
import { HalvioDataState } from '../../../screen-state/halvio-data-state';

/** Who wrote a message, or is mentioned in it, with their part in the chat's space. */
@Component({
  selector: 'halvio-person-card',
  imports: [UserDetailsFlyoutComponent],
  template: `
    <halvio-user-details-flyout
      [user]="user()"
      [userId]="userId()"
      [dmUserCount]="dmUserCount()"
      [isOnline]="presence()?.isOnline"
      [isSnoozed]="presence()?.isSnoozed"
      [isOrgOwner]="user()?.isOwner ?? false"
      [isSpaceOwner]="hasRole('Owner')"
      [isSpaceAdmin]="hasRole('Administrator')"
      [canDM]="canDM()"
      [isZib]="userId() === orgs.zibUserId()"
    />
  `,
  styles: `
    :host {
      display: block;
      width: 274px;
    }
  `,
})
export class PersonCardComponent implements OnInit {
  readonly userId = input.required<string>();
  /** Where the person was met. */
  readonly chatId = input.required<string>();
  readonly dmUserCount = input<number>();

  private readonly users = inject(UsersFacade);
  private readonly presences = inject(HalvioOnlineUserFacade);
  private readonly chats = inject(HalvioDataState);
  protected readonly orgs = inject(OrgsFacade);

  protected readonly user = computed(() => this.users.usersMap().get(this.userId()));
  protected readonly presence = computed(() => this.presences.onlineStatus().get(this.userId()));
  private readonly membership = computed(() => {
    const spaceId = this.chats.channelMap().get(this.chatId())?.spaceId;
    const members = spaceId ? this.chats.spaceMap().get(spaceId)?.memberships : undefined;
    return members?.find(({ user, endedDateTime }) => user.id === this.userId() && !endedDateTime);
  });
  protected readonly canDM = computed(() =>
    ChatSectionUtils.canSendUserDM(
      this.users.currentUser(),
      this.user(),
      this.orgs.activeExternalConnections(),
    ),
  );

  ngOnInit(): void {
    this.users.loadUsersByIds([this.userId()]);
    this.presences.loadUserPresences([this.userId()]);
  }

  protected hasRole(role: SpaceMembershipRole): boolean {
    return this.membership()?.role === role;
  }
}
