/*
 * Fills a chat's row with its symbol or avatar, the projected name and the marks for calls,
 * mentions and unread messages. Everything comes from the `ConversationRow` passed in; nothing is
 * counted here. A mention count of 0 is falsy, so such a row shows no badge and, if unread, says
 * so to screen readers only.
 */
import { Component, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ChannelIconComponent } from '@client/chat/icons/channel-icon.component';
import { Headset_Fill, IconComponent } from '@client/ui-kit/icons';

import { ConversationRow } from './conversation-rows';

/** What stands in the row of one chat: the element itself is the link, or the picture of a dragged row. */
@Component({
  selector: '[halvioConversation]',
  imports: [ChannelIconComponent, IconComponent, MatTooltip],
  template: `
    @let chat = row().chat;
    @if (row().icon; as icon) {
      <vyn-icon [class]="'symbol color-preset-' + chat.channelColor" [icon]="icon" />
    } @else {
      <halvio-channel-icon includeTypingIndicator avatarSize="medium" [channel]="chat" />
    }
    <span class="name"><ng-content /></span>
    @if (row().isInCall) {
      <vyn-icon class="in-call" matTooltip="In a call" [icon]="icons.Headset_Fill" />
    }
    @if (row().mentionCount; as count) {
      <span class="badge">{{ count }}<span class="visually-hidden"> new mentions</span></span>
    } @else if (row().isUnread) {
      <span class="visually-hidden">, unread</span>
    }
  `,
  styleUrl: './conversation-row.component.scss',
  host: { '[class.unread]': 'row().isUnread', '[class.muted]': 'chat().isMuted' },
})
export class ConversationRowComponent {
  /**
   * The alias equals the selector's attribute, so one binding both picks this component and hands
   * it the row.
   */
  readonly row = input.required<ConversationRow>({ alias: 'halvioConversation' });
  protected readonly icons = { Headset_Fill };
  /**
   * Reads the input at each call, so the host's `muted` class follows a new row without a
   * `computed`.
   */
  protected readonly chat = () => this.row().chat;
}
