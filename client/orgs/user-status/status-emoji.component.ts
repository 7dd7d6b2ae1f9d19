import { Component, computed, inject, input } from '@angular/core';

import { EmojiComponent } from '@client/ui-kit/emoji/emoji.component';

import { CustomEmojisFacade } from '../custom-emoji/custom-emojis.facade';
import { shownStatusEmoji } from './status-emoji';

/** The emoji of a status; a speech balloon when it has none. */
@Component({
  selector: 'halvio-status-emoji',
  imports: [EmojiComponent],
  template: '<vyn-emoji [emojiName]="shown().name" [customEmojiData]="shown().custom" [size]="16" />',
  styles: `
    :host {
      display: inline-flex;
      flex: none;
    }
  `,
})
export class StatusEmojiComponent {
  readonly emoji = input<string>();

  private readonly customEmojis = inject(CustomEmojisFacade);

  protected readonly shown = computed(() =>
    shownStatusEmoji(this.emoji(), this.customEmojis.customEmojiMap(), this.customEmojis.loaded()),
  );
}
