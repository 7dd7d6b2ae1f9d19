import { Component, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { MinuteClock } from '@client/core/dates/minute-clock';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Crown_Fill } from '@client/ui-kit/icons/generated/Crown_Fill';
import { DirectMessage_Duotone } from '@client/ui-kit/icons/generated/DirectMessage_Duotone';
import { Headset_Fill } from '@client/ui-kit/icons/generated/Headset_Fill';
import { Ribbon_Fill } from '@client/ui-kit/icons/generated/Ribbon_Fill';
import { Time_Outline } from '@client/ui-kit/icons/generated/Time_Outline';
import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { ThemeService } from '@client/ui-kit/theme/theme.service';
import { isOutsider } from '@common/people/is-outsider';

import '../account-settings-events';
import { buildIdentityAvatar } from '../identity-avatar/identity-avatar';
import { IdentityAvatarComponent } from '../identity-avatar/identity-avatar.component';
import { StatusEmojiComponent } from '../user-status/status-emoji.component';
import { clearAfterText } from '../user-status/status-emoji';
import { OrgUser, formatNameWithNickname } from '../users/org-user';
import { UsersFacade } from '../users/users.facade';
import { localTime } from './local-time';

/**
 * The card that opens on a person. Roles, presence and the size of the direct message come from whoever opens
 * it.
 */
@Component({
  selector: 'halvio-user-details-flyout',
  imports: [
    ButtonComponent,
    IconComponent,
    IdentityAvatarComponent,
    MatTooltip,
    StatusEmojiComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './user-details-flyout.component.html',
  styleUrls: ['./flyout.scss', './user-details-flyout.component.scss'],
})
export class UserDetailsFlyoutComponent {
  /** Nothing for somebody who is deleted, or still loading. */
  readonly user = input.required<OrgUser | null | undefined>();
  readonly userId = input.required<string>();
  /** Callers pass it, but the card doesn't depend on it. */
  readonly canDM = input.required<boolean>();
  /** How many people are in the direct message that the card was opened from. */
  readonly dmUserCount = input<number>();
  readonly isOnline = input<boolean>();
  readonly isSnoozed = input<boolean>();
  readonly isSpaceOwner = input(false);
  readonly isSpaceAdmin = input(false);
  readonly isOrgOwner = input(false);
  readonly isZib = input(false);

  private readonly users = inject(UsersFacade);
  private readonly auth = inject(AuthFacade);
  private readonly bus = inject(ServiceBus);
  private readonly now = inject(MinuteClock).now;

  protected readonly icons = { DirectMessage_Duotone, Headset_Fill, Time_Outline };
  protected readonly themeFamily = inject(ThemeService).family;

  protected readonly isLoading = computed(
    () => !this.user() && !this.users.attemptedUserIdsMap().has(this.userId()),
  );
  protected readonly isOutsider = computed(() => isOutsider(this.user()));
  protected readonly avatar = computed(
    () =>
      this.users.identityAvatarMap().get(this.userId()) ??
      buildIdentityAvatar({ user: this.user() ?? undefined }),
  );
  protected readonly name = computed(() => {
    const user = this.user();
    return user ? formatNameWithNickname(user) : 'Deleted User';
  });
  protected readonly localTime = computed(() => {
    const timezone = this.user()?.timezone;
    return timezone && localTime(this.now(), timezone);
  });
  protected readonly roles = computed(() =>
    [
      { isHeld: this.isOrgOwner(), icon: Crown_Fill, name: 'Org Owner' },
      { isHeld: this.isSpaceOwner(), icon: Crown_Fill, name: 'Space Owner' },
      { isHeld: this.isSpaceAdmin(), icon: Ribbon_Fill, name: 'Space Admin' },
    ].filter(({ isHeld }) => isHeld),
  );
  protected readonly statusText = computed(() => {
    const status = this.user()?.currentStatus;
    const end = clearAfterText(status, this.now());
    return [status?.statusText, end && `until ${end}`].filter(Boolean).join(' ');
  });
  /** In a direct message between two, a button that starts one would be useless. */
  protected readonly canMessage = computed(() => {
    const user = this.user();
    const dmUserCount = this.dmUserCount();
    return Boolean(
      user && (dmUserCount === undefined ? user.id !== this.auth.currentUserId() : dmUserCount > 2),
    );
  });

  protected sendMessage(): void {
    this.bus.publish('SendDM', this.userId());
  }
}
