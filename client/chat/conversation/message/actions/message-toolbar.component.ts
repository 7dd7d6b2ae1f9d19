import { Component, inject, input, output } from '@angular/core';

import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { emojiDisplaySize } from '@client/ui-kit/emoji/emoji-index';
import { EmojiComponent } from '@client/ui-kit/emoji/emoji.component';
import { Emoji_Outline } from '@client/ui-kit/icons';

import { QuickReactionEmojis } from '../reactions/quick-reaction-emojis';
import { MessageActions } from './message-actions';

/** The buttons that float over the message under the pointer. */
@Component({
  selector: 'halvio-message-toolbar',
  imports: [ButtonComponent, ButtonNameDirective, EmojiComponent],
  template: `
    @if (actions().abilities().react) {
      @for (emoji of pinned(); track emoji.id) {
        <button
          class="vyn-button vyn-tertiary"
          [vynName]="'React with ' + emoji.name"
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
        vynName="Add Reaction"
        [icon]="icons.Emoji_Outline"
        (click)="addReaction.emit($event)"
      ></button>
    }
    @for (command of actions().commands(); track command.name) {
      <button
        class="vyn-button vyn-tertiary"
        [class.vyn-aside-trigger]="command.opensPanel"
        [vynName]="command.name"
        [icon]="command.icon"
        (click)="command.run()"
      ></button>
    }
  `,
  styles: `
    :host {
      --vyn-icon-size: 20px;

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
  protected readonly icons = { Emoji_Outline };
}
