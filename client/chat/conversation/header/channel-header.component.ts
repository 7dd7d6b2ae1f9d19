import { Component, computed, inject, input } from '@angular/core';
import { RouterLink, RouterLinkActive } from '@angular/router';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { UserStatusComponent } from '@client/orgs/user-status/user-status.component';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Close_Large, Thread } from '@client/ui-kit/icons';

import { ChannelIconComponent } from '../../icons/channel-icon.component';
import { ChannelContext } from '../../state/conversation/channel-context';
import { findChatMembership } from '../../state/conversation/chat-permissions';
import { isZibDM } from '../../state/conversation/conversation-signals';
import { HalvioDataState } from '../../state/halvio-data-state';

/** Above a conversation: what it is, and the ways to its panels. */
@Component({
  selector: 'halvio-channel-header',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    ChannelIconComponent,
    RouterLink,
    RouterLinkActive,
    UserStatusComponent,
  ],
  templateUrl: './channel-header.component.html',
  styleUrl: './channel-header.component.scss',
})
export class ChannelHeaderComponent {
  readonly channelId = input.required<string>();

  private readonly chats = inject(HalvioDataState);
  private readonly users = inject(UsersFacade);
  private readonly userId = inject(AuthFacade).currentUserId;
  protected readonly context = inject(ChannelContext);
  protected readonly icons = { Close_Large, Thread };

  protected readonly channel = computed(() => this.chats.channelMap().get(this.channelId()));
  protected readonly memberCount = computed(
    () => (this.channel()?.memberships ?? []).filter(({ endedDateTime }) => !endedDateTime).length,
  );
  /** Of the other person, where there is only one. */
  protected readonly status = computed(() => {
    const userId = this.chats.channelDisplayUserMap().get(this.channelId());
    return userId && this.memberCount() <= 2
      ? (this.users.usersMap().get(userId)?.currentStatus ?? undefined)
      : undefined;
  });
  /** Whoever only looks at a channel can't read its threads. */
  protected readonly hasThreads = computed(
    () =>
      !isZibDM(this.channel(), this.chats.zibUserId()) &&
      findChatMembership(this.channel(), this.userId()) !== undefined,
  );
  protected readonly hasChildUnreads = computed(() => {
    const { messages = 0, mentions = 0 } = this.chats.childUnreadsMap().get(this.channelId()) ?? {};
    return messages + mentions > 0;
  });
}
