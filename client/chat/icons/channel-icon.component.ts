import { Component, booleanAttribute, computed, inject, input } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { buildIdentityAvatar } from '@client/orgs/identity-avatar/identity-avatar';
import { IdentityAvatarComponent } from '@client/orgs/identity-avatar/identity-avatar.component';
import { HalvioOnlineUserFacade } from '@client/orgs/presence/halvio-online-user.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { RiveAnimations } from '@client/ui-kit/animations/rive-animations';
import { RiveComponent } from '@client/ui-kit/animations/rive.component';
import { AvatarSize } from '@client/ui-kit/avatar/avatar.component';
import { ChannelMuted, IconComponent } from '@client/ui-kit/icons';
import { ThemeService } from '@client/ui-kit/theme/theme.service';
import { isOutsider } from '@common/people/is-outsider';
import { ChatTypes } from '@common/protocol/chat-enums';

import { HalvioDataState } from '../screen-state/halvio-data-state';
import { ShownChat } from '../store/shown-records';
import { chatIconOf, groupSizeOf } from './chat-icon';
import { SpaceIconComponent } from './space-icon.component';

const NOBODY = buildIdentityAvatar({});

/** The symbol of a channel or thread in its colour, or the face behind a direct message. */
@Component({
  selector: 'halvio-channel-icon',
  imports: [IconComponent, IdentityAvatarComponent, RiveComponent, SpaceIconComponent],
  templateUrl: './channel-icon.component.html',
  styleUrl: './channel-icon.component.scss',
})
export class ChannelIconComponent {
  readonly channel = input.required<ShownChat | undefined>();
  /** Draws the symbol on a muted tile. */
  readonly includeCallout = input(false, { transform: booleanAttribute });
  readonly avatarSize = input<AvatarSize>('x-large');
  readonly iconCalloutSize = input('large');
  readonly includeSpaceIcon = input(false, { transform: booleanAttribute });
  readonly includeTypingIndicator = input(false, { transform: booleanAttribute });
  readonly includeMutedIcon = input(false, { transform: booleanAttribute });
  readonly includeUserStatus = input(true, { transform: booleanAttribute });

  private readonly data = inject(HalvioDataState);
  private readonly users = inject(UsersFacade);
  private readonly presence = inject(HalvioOnlineUserFacade);
  private readonly currentUserId = inject(AuthFacade).currentUserId;
  protected readonly zibFamily = inject(ThemeService).family;

  protected readonly typing = RiveAnimations.typingLight;
  protected readonly isDirect = computed(() => this.channel()?.type === ChatTypes.Direct);
  protected readonly isTyping = computed(() => {
    const chat = this.channel();
    return (
      this.includeTypingIndicator() &&
      chat?.type === ChatTypes.Direct &&
      this.data
        .channelUsersTyping(chat.id)()
        .some((id) => id !== this.currentUserId())
    );
  });

  protected readonly face = computed(() => {
    const chat = this.channel();
    if (!chat || !this.isDirect()) {
      return undefined;
    }
    // When all others have left a direct message, it shows the face of a deleted person.
    const userId = this.data.channelDisplayUserMap().get(chat.id) ?? '';
    const user = this.users.usersMap().get(userId);
    const others = groupSizeOf(chat);
    // A group shows how many others there are. The presence of one member would say nothing of the rest.
    const status = this.includeUserStatus() && !others ? this.presence.onlineStatus().get(userId) : undefined;
    return {
      avatar: this.users.identityAvatarMap().get(userId) ?? NOBODY,
      isDeleted: !user,
      isLoading: userId !== '' && !user && !this.users.attemptedUserIdsMap().has(userId),
      isGuest: isOutsider(user),
      isOnline: status?.isOnline,
      isSnoozed: status?.isSnoozed,
      others,
    };
  });
  protected readonly isZib = computed(
    () => this.data.zibDMChannelMap().get(this.channel()?.id ?? '') ?? false,
  );

  protected readonly mutedSymbol = ChannelMuted;
  protected readonly symbol = computed(() => {
    const chat = this.channel();
    return chat && chatIconOf(chat, this.includeMutedIcon());
  });
  protected readonly color = computed(() => {
    const chat = this.channel();
    const colored =
      chat?.type === ChatTypes.Thread ? this.data.channelMap().get(chat.parentChannelId ?? '') : chat;
    return colored?.channelColor ?? 0;
  });
  protected readonly space = computed(() => {
    const spaceId = this.channel()?.spaceId;
    return this.includeSpaceIcon() && spaceId ? this.data.spaceMap().get(spaceId) : undefined;
  });
}
