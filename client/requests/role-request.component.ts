/*
 * Words one role request as a sentence and sends the answer to it. The names come from the people
 * store, which is asked for both persons whenever the request changes, so the sentence fills in as
 * their records arrive. Once answered, the request stays locked unless sending fails.
 */
import { DatePipe } from '@angular/common';
import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { SpaceIconComponent } from '@client/chat/icons/space-icon.component';
import { HalvioFacade } from '@client/chat/store/halvio-facade';
import { PersonCellComponent } from '@client/orgs/users/person-cell.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Channel, ChannelPrivate, Guest_Fill, IconComponent } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { ChatTypes, RoleRequestType } from '@common/protocol/chat-enums';
import { HalvioRequest } from '@common/protocol/chat-records';

/** A request for another role of a member, with buttons to allow and decline it. */
@Component({
  selector: 'halvio-role-request',
  imports: [
    ButtonComponent,
    DatePipe,
    IconComponent,
    LoaderComponent,
    MatTooltip,
    PersonCellComponent,
    SpaceIconComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './role-request.component.html',
  styleUrl: './role-request.component.scss',
})
export class RoleRequestComponent {
  readonly request = input.required<HalvioRequest>();

  private readonly store = inject(HalvioFacade);
  private readonly users = inject(UsersFacade);

  protected readonly icons = { Channel, ChannelPrivate, Guest_Fill };

  /**
   * False means removal, also for a type that isn't known here, so the parent has to filter those
   * out first.
   */
  protected readonly isPromotion = computed(
    () => this.request().request.type === RoleRequestType.SetRoleRequest,
  );
  protected readonly target = computed(() => this.users.usersMap().get(this.request().request.targetUserId));
  /** The request brings the space's name and icon, since its reader may not be a member there. */
  protected readonly space = computed(() => {
    // The store's own space wins. The view in the request is used only when the store has none,
    // and without either the result is undefined.
    const { spaceId: id = '', spaceView } = this.request();
    // Only members can load the picture of a space.
    return this.store.spaceMap().get(id) ?? (spaceView && { id, ...spaceView, hasIconImage: false });
  });
  protected readonly channel = computed(() => {
    const { channelView } = this.request();
    return channelView && { ...channelView, isPublic: channelView.type === ChatTypes.Public };
  });
  /**
   * Recomputed when a name arrives. With a channelId, requester Ann, target Bob and the requested
   * role Admin it reads 'Ann is requesting the promotion of Bob for the Channel Admin role'.
   * Without one it says Space.
   */
  protected readonly message = computed(() => {
    const { channelId, requestedByUserId, request } = this.request();
    const scope = channelId ? 'Channel' : 'Space';
    const [requester, target] = [this.nameOf(requestedByUserId), this.nameOf(request.targetUserId)];
    return this.isPromotion()
      ? `${requester} is requesting the promotion of ${target} for the ${scope} ${request.requestedRole} role`
      : `${requester} is requesting the removal of the ${scope} ${request.currentRole} role from ${target}`;
  });

  /**
   * The answer that was given. It stays after the service has accepted it, until an event removes the
   * request.
   */
  protected readonly answer = signal<'allow' | 'decline' | undefined>(undefined);

  constructor() {
    // Only the request should trigger this. Untracked keeps signals read while loading from
    // becoming dependencies.
    effect(() => {
      const { requestedByUserId, request } = this.request();
      untracked(() => this.users.loadUsersByIds([requestedByUserId, request.targetUserId]));
    });
  }

  protected decide(answer: 'allow' | 'decline'): void {
    // An answer that is under way or accepted blocks another, so a double click sends one.
    if (this.answer()) {
      return;
    }
    // Set before the request is sent, which is what makes the check above work.
    this.answer.set(answer);
    const { id } = this.request();
    const sent = answer === 'allow' ? this.store.approveHalvioRequest(id) : this.store.denyHalvioRequest(id);
    // A toast has reported the failure.
    sent.catch(() => this.answer.set(undefined));
  }

  /**
   * Without a record there are two cases: an id not yet attempted is still loading and gives '…',
   * an attempted one belongs to somebody deleted. A record without a display name also ends up
   * here.
   */
  private nameOf(userId: string): string {
    const isLoading = !this.users.attemptedUserIdsMap().has(userId);
    return this.users.usersMap().get(userId)?.displayName ?? (isLoading ? '…' : 'Deleted User');
  }
}
