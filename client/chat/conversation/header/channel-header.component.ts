import { Component, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';
import { RouterLink } from '@angular/router';

import { Features } from '@client/core/features/features';
import { shownEntries } from '@client/core/features/shown-entries';
import { StringUtils } from '@client/core/utils/string-utils';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { UserStatusComponent } from '@client/orgs/user-status/user-status.component';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { LoadedComponentComponent } from '@client/ui-kit/commands/loaded-component.component';
import { Close_Large } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { InternalChat } from '@common/protocol/chat-records';

import { ChannelIconComponent } from '../../icons/channel-icon.component';
import { ChannelContext } from '../../screen-state/conversation/channel-context';
import { HalvioDataState } from '../../screen-state/halvio-data-state';
import { PanelButtonsComponent } from '../panels/panel-buttons.component';
import { ConversationNameComponent } from './conversation-name.component';
import './header-control';

/** The header above a conversation: what it is, and the ways to its panels. */
@Component({
  selector: 'halvio-channel-header',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    ChannelIconComponent,
    ConversationNameComponent,
    LoadedComponentComponent,
    MatTooltip,
    PanelButtonsComponent,
    RouterLink,
    TooltipIfClippedDirective,
    UserStatusComponent,
  ],
  templateUrl: './channel-header.component.html',
  styleUrl: './channel-header.component.scss',
})
export class ChannelHeaderComponent {
  readonly channelId = input.required<string>();

  private readonly chats = inject(HalvioDataState);
  private readonly users = inject(UsersFacade);
  protected readonly context = inject(ChannelContext);
  protected readonly icons = { Close_Large };

  protected readonly channel = computed(() => this.chats.channelMap().get(this.channelId()));
  protected readonly memberCount = computed(
    () => (this.channel()?.memberships ?? []).filter(({ endedDateTime }) => !endedDateTime).length,
  );
  /** Shown only together with the channel. */
  protected readonly controls = shownEntries(
    inject(Features).at('headerControls'),
    () => this.channel() as InternalChat,
  );
  protected readonly members = computed(() => StringUtils.count(this.memberCount(), 'member'));
  /** The presence of the other person in a direct message between two. */
  protected readonly status = computed(() => {
    const userId = this.chats.channelDisplayUserMap().get(this.channelId());
    return userId && this.memberCount() <= 2
      ? (this.users.usersMap().get(userId)?.currentStatus ?? undefined)
      : undefined;
  });
}
