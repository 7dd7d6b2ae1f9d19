import { Component, computed, inject, input } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { HalvioOnlineUserFacade } from '@client/orgs/presence/halvio-online-user.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { AvatarComponent, AvatarSize } from '@client/ui-kit/avatar/avatar.component';
import { isOutsider } from '@common/people/is-outsider';

/** The signed-in person's own face with their presence. Their name stands beside it or in its button. */
@Component({
  selector: 'halvio-own-avatar',
  imports: [AvatarComponent],
  template: `
    <vyn-avatar
      alt=""
      [size]="size()"
      [src]="user()?.photoUrl"
      [srcVersion]="user()?.photoVersion ?? 1"
      [name]="user()?.displayName"
      [color]="user()?.avatarColor"
      [loadingUser]="isLoading()"
      [isGuest]="isGuest()"
      [online]="presence()?.isOnline ?? false"
      [snoozed]="presence()?.isSnoozed ?? false"
    />
  `,
  styles: `
    :host {
      display: block;
    }
  `,
})
export class OwnAvatarComponent {
  readonly size = input<AvatarSize>('large');

  private readonly users = inject(UsersFacade);
  private readonly userId = inject(AuthFacade).currentUserId;
  private readonly onlineStatus = inject(HalvioOnlineUserFacade).onlineStatus;

  protected readonly user = this.users.currentUser;
  protected readonly isLoading = computed(() => !this.users.attemptedUserIdsMap().has(this.userId() ?? ''));
  protected readonly isGuest = computed(() => isOutsider(this.user()));
  protected readonly presence = computed(() => this.onlineStatus().get(this.userId() ?? ''));
}
