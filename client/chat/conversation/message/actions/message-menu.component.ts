import { InputModalityDetector } from '@angular/cdk/a11y';
import { CdkMenu, CdkMenuItem } from '@angular/cdk/menu';
import { NgTemplateOutlet } from '@angular/common';
import { Component, DOCUMENT, inject, input, output, signal } from '@angular/core';

import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { LinkImageContextItemsComponent } from '@client/ui-kit/context-menu/link-image-context-items.component';
import { emojiDisplaySize } from '@client/ui-kit/emoji/emoji-index';
import { EmojiComponent } from '@client/ui-kit/emoji/emoji.component';
import { Copy_Outline, Emoji_Outline } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';

import { QuickEmojiRowDirective } from '../reactions/quick-emoji-row.directive';
import { QuickEmoji, QuickReactionEmojis } from '../reactions/quick-reaction-emojis';
import { MessageActions } from './message-actions';

/** The menu of a message. The letters are those that the main view binds for the message. */
@Component({
  selector: 'halvio-message-menu',
  imports: [
    ButtonNameDirective,
    CdkMenu,
    CdkMenuItem,
    EmojiComponent,
    LinkImageContextItemsComponent,
    ListItemComponent,
    NgTemplateOutlet,
    QuickEmojiRowDirective,
  ],
  templateUrl: './message-menu.component.html',
  styleUrl: './message-menu.component.scss',
  host: {
    '[class.by-pointer]': 'isByPointer()',
    '[class.without-letters]': '!actions().takeLetters()',
    '(keydown)': 'isByPointer.set(false)',
  },
})
export class MessageMenuComponent {
  readonly actions = input.required<MessageActions>();
  /** Emitted by buttons that are no items of the menu, which has to close after them as well. */
  readonly done = output();

  /** Whoever opened the menu with the pointer needs no ring around its first entry. */
  protected readonly isByPointer = signal(inject(InputModalityDetector).mostRecentModality === 'mouse');

  private readonly document = inject(DOCUMENT);
  private readonly quick = inject(QuickReactionEmojis);
  protected readonly pinned = this.quick.pinnedEmojiVMs();
  protected readonly frequent = this.quick.frequent();
  protected readonly emojiSize = emojiDisplaySize;
  protected readonly icons = { Copy_Outline, Emoji_Outline };

  protected react(event: Event, emoji: QuickEmoji): void {
    event.stopPropagation();
    this.actions().react(emoji);
    this.done.emit();
  }

  /** The emoji panel opens where the menu's entry was, which is gone by then. */
  protected pickReaction(): void {
    const entry = this.document.activeElement;
    if (entry) {
      this.actions().pickReaction(undefined, true, entry.getBoundingClientRect());
    }
  }
}
