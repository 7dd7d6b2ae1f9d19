import { Component, inject, input, output } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { emojiDisplaySize } from '@client/ui-kit/emoji/emoji-index';
import { EmojiComponent } from '@client/ui-kit/emoji/emoji.component';
import {
  ChannelMove,
  Delete_Outline,
  Edit_Outline,
  Emoji_Outline,
  GoToDM_Outline,
  MessageUnread_Outline,
  Pin_Outline,
  Reply_Outline,
  Thread,
  Unpin_Outline,
} from '@client/ui-kit/icons';

import { QuickReactionEmojis } from '../reactions/quick-reaction-emojis';
import { MessageActions } from './message-actions';

/** The buttons that float over the message under the pointer. */
@Component({
  selector: 'halvio-message-toolbar',
  imports: [ButtonComponent, EmojiComponent, MatTooltip],
  template: `
    @let can = actions().abilities();
    @if (can.react) {
      @for (emoji of pinned(); track emoji.id) {
        <button
          class="vyn-button vyn-tertiary"
          [attr.aria-label]="'React with ' + emoji.name"
          [matTooltip]="'React with ' + emoji.name"
          [contentIsIcon]="true"
          (click)="actions().react(emoji)"
        >
          <vyn-emoji [size]="emojiSize" [emojiName]="emoji.colons" [customEmojiData]="emoji.custom" />
        </button>
        @if ($last) {
          <span class="divider"></span>
        }
      }
      <button
        class="vyn-button vyn-tertiary emoji-trigger"
        aria-label="Add Reaction"
        matTooltip="Add Reaction"
        [icon]="icons.Emoji_Outline"
        (click)="addReaction.emit($event)"
      ></button>
    }
    @if (can.reply) {
      <button
        class="vyn-button vyn-tertiary"
        aria-label="Reply"
        matTooltip="Reply"
        [icon]="icons.Reply_Outline"
        (click)="actions().reply()"
      ></button>
    }
    @if (can.thread; as thread) {
      <button
        class="vyn-button vyn-tertiary vyn-aside-trigger"
        [attr.aria-label]="thread"
        [matTooltip]="thread"
        [icon]="icons.Thread"
        (click)="actions().openThread()"
      ></button>
    }
    @if (can.edit) {
      <button
        class="vyn-button vyn-tertiary"
        aria-label="Edit"
        matTooltip="Edit"
        [icon]="icons.Edit_Outline"
        (click)="actions().edit()"
      ></button>
    }
    @if (can.delete) {
      <button
        class="vyn-button vyn-tertiary"
        aria-label="Delete"
        matTooltip="Delete"
        [icon]="icons.Delete_Outline"
        (click)="actions().delete()"
      ></button>
    }
    <button
      class="vyn-button vyn-tertiary"
      aria-label="Mark as Unread"
      matTooltip="Mark as Unread"
      [icon]="icons.MessageUnread_Outline"
      (click)="actions().markAsUnread()"
    ></button>
    @if (can.pin; as pin) {
      <button
        class="vyn-button vyn-tertiary"
        [attr.aria-label]="pin"
        [matTooltip]="pin"
        [icon]="pin === 'Pin Message' ? icons.Pin_Outline : icons.Unpin_Outline"
        (click)="actions().togglePin()"
      ></button>
    }
    @if (can.jump) {
      <button
        class="vyn-button vyn-tertiary"
        aria-label="Jump to Message"
        matTooltip="Jump to Message"
        [icon]="actions().leadsToDirectChat() ? icons.GoToDM_Outline : icons.ChannelMove"
        (click)="actions().jump()"
      ></button>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      padding: 3px;
      border-radius: var(--radius-125);
      background: var(--color-surface-floating);
      box-shadow:
        0 0 0 1px var(--color-border-muted),
        var(--shadow-200);
    }
    .divider {
      width: 1px;
      height: 16px;
      margin: 0 4px;
      background: var(--color-border-primary);
    }
  `,
  host: { role: 'toolbar', 'aria-label': 'Message actions' },
})
export class MessageToolbarComponent {
  readonly actions = input.required<MessageActions>();
  readonly addReaction = output<MouseEvent>();

  protected readonly pinned = inject(QuickReactionEmojis).pinnedEmojiVMs;
  protected readonly emojiSize = emojiDisplaySize;
  protected readonly icons = {
    ChannelMove,
    Delete_Outline,
    Edit_Outline,
    Emoji_Outline,
    GoToDM_Outline,
    MessageUnread_Outline,
    Pin_Outline,
    Reply_Outline,
    Thread,
    Unpin_Outline,
  };
}
