import { Component, ElementRef, computed, input, signal, viewChild } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ChannelIconComponent } from '@client/chat/icons/channel-icon.component';
import { UserStatusComponent } from '@client/orgs/user-status/user-status.component';
import { Headset_Fill, IconComponent } from '@client/ui-kit/icons';

import { ConversationRow } from '../conversation-rows';

/** The content of a chat's row. The element itself is the link, or the picture of a dragged row. */
@Component({
  selector: '[halvioConversation]',
  imports: [ChannelIconComponent, IconComponent, MatTooltip, UserStatusComponent],
  template: `
    @let chat = row().chat;
    @if (row().icon; as icon) {
      <vyn-icon [class]="'symbol color-preset-' + chat.channelColor" [icon]="icon" />
    } @else {
      <halvio-channel-icon includeTypingIndicator avatarSize="medium" [channel]="chat" />
    }
    <span class="name" dir="auto" #name><ng-content /></span>
    @if (row().status; as status) {
      <halvio-user-status [status]="status" />
    }
    @if (row().callHint; as text) {
      <vyn-icon class="in-call" [matTooltip]="text" [icon]="icons.Headset_Fill" />
    }
    @if (hint(); as text) {
      <span class="hint" [matTooltip]="text"></span>
    }
    @if (row().mentionCount; as count) {
      <span class="badge"
        >{{ count }}<span class="visually-hidden"> new mention{{ count === 1 ? '' : 's' }}</span></span
      >
    } @else if (row().isUnread) {
      <span class="visually-hidden">, unread</span>
    }
  `,
  styleUrl: './conversation-row.component.scss',
  host: {
    '[class.unread]': 'row().isUnread',
    '[class.muted]': 'row().chat.isMuted',
    '(mouseenter)': 'pointAt()',
    '(mouseleave)': 'pointedAt.set(undefined)',
  },
})
export class ConversationRowComponent {
  readonly row = input.required<ConversationRow>({ alias: 'halvioConversation' });
  protected readonly icons = { Headset_Fill };

  private readonly name = viewChild.required<ElementRef<HTMLElement>>('name');
  /** Set only while the pointer is over the row. */
  protected readonly pointedAt = signal<{ readonly isClipped: boolean } | undefined>(undefined);
  /** Only the row under the pointer has one, because hundreds of tooltips would slow the list down. */
  protected readonly hint = computed(() => {
    const { chat, tooltip } = this.row();
    const pointedAt = this.pointedAt();
    return pointedAt && (pointedAt.isClipped || tooltip !== chat.name) ? tooltip : undefined;
  });

  protected pointAt(): void {
    const { scrollWidth, clientWidth } = this.name().nativeElement;
    this.pointedAt.set({ isClipped: scrollWidth > clientWidth });
  }
}
