import { DatePipe } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { buildIdentityAvatar } from '@client/orgs/identity-avatar/identity-avatar';
import { IdentityAvatarComponent } from '@client/orgs/identity-avatar/identity-avatar.component';
import { HalvioOnlineUserFacade } from '@client/orgs/presence/halvio-online-user.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { Flag_Fill, IconComponent, WaivingHand_Duotone } from '@client/ui-kit/icons';
import { ThemeService } from '@client/ui-kit/theme/theme.service';
import { isOutsider } from '@common/people/is-outsider';
import { ChatTypes } from '@common/protocol/chat-enums';

import { WelcomeButtonsComponent } from './welcome-buttons.component';
import { isZibDM } from '../../screen-state/conversation/conversation-signals';
import { HalvioDataState } from '../../screen-state/halvio-data-state';

const NOBODY = buildIdentityAvatar({});

/** The very beginning of a chat: whom or what it is about, and since when it exists. */
@Component({
  selector: 'halvio-channel-welcome',
  imports: [DatePipe, IconComponent, IdentityAvatarComponent, MatTooltip, WelcomeButtonsComponent],
  template: `
    @if (channel(); as channel) {
      @if (isDirect()) {
        <div class="people">
          @for (person of people(); track person.id) {
            <halvio-identity-avatar
              size="jumbo"
              [matTooltip]="person.name"
              [avatar]="person.avatar"
              [isDeleted]="person.isDeleted"
              [isGuest]="person.isGuest"
              [loadingUser]="person.isLoading"
              [online]="person.isOnline"
              [snoozed]="person.isSnoozed"
              [isZib]="isZib()"
              [zibFamily]="zibFamily()"
            />
          }
        </div>
        <h2>{{ channel.name }}</h2>
      } @else {
        <vyn-icon
          class="hand"
          [icon]="icons.WaivingHand_Duotone"
          [style.color]="'var(--color-preset-' + channel.channelColor + ')'"
        />
        <h2>Welcome to #{{ channel.name }}</h2>
      }
      <p>
        <vyn-icon class="x-small-icon" [icon]="icons.Flag_Fill" />
        @if (isZib()) {
          This is the beginning of your updates from Zib
        } @else if (isDirect()) {
          This is the beginning of your direct message history
        } @else {
          This channel was created on {{ channel.createdDateTime | date: 'MMMM d, y' }}
        }
      </p>
      <halvio-welcome-buttons [channel]="channel" />
    }
  `,
  styles: `
    :host {
      display: block;
      padding: 40px 20px 20px;
    }

    .people {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
    }

    .hand {
      --vyn-icon-size: 56px;
    }

    h2 {
      margin: 12px 0 4px;
      font: var(--type-heading);
      overflow-wrap: anywhere;
    }

    p {
      display: flex;
      align-items: center;
      gap: 6px;
      margin: 0;
      color: var(--color-text-secondary);
      font-weight: 600;
    }
  `,
})
export class ChannelWelcomeComponent {
  readonly channelId = input.required<string>();

  private readonly chats = inject(HalvioDataState);
  private readonly users = inject(UsersFacade);
  private readonly presence = inject(HalvioOnlineUserFacade);
  private readonly userId = inject(AuthFacade).currentUserId;
  protected readonly zibFamily = inject(ThemeService).family;
  protected readonly icons = { Flag_Fill, WaivingHand_Duotone };

  protected readonly channel = computed(() => this.chats.channelMap().get(this.channelId()));
  protected readonly isDirect = computed(() => this.channel()?.type === ChatTypes.Direct);
  protected readonly isZib = computed(() => isZibDM(this.channel(), this.chats.zibUserId()));
  protected readonly people = computed(() =>
    (this.channel()?.memberships ?? [])
      .filter(({ user }) => user.id !== this.userId())
      .map(({ user: { id } }) => {
        const user = this.users.usersMap().get(id);
        const wasAttempted = this.users.attemptedUserIdsMap().has(id);
        const online = this.presence.onlineStatus().get(id);
        return {
          id,
          name: user?.displayName ?? (wasAttempted ? 'Deleted User' : ''),
          avatar: this.users.identityAvatarMap().get(id) ?? NOBODY,
          isDeleted: !user && wasAttempted,
          isGuest: isOutsider(user),
          isLoading: !user && !wasAttempted,
          isOnline: user && Boolean(online?.isOnline),
          isSnoozed: user && Boolean(online?.isSnoozed),
        };
      }),
  );
}
