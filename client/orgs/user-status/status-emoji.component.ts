import { Component, computed, input } from '@angular/core';

import { nativeEmojiFor, parseEmojiName } from '@client/ui-kit/emoji/emoji-index';
import { EmojiComponent } from '@client/ui-kit/emoji/emoji.component';

const FALLBACK_EMOJI = 'speech_balloon';

/** The emoji of a status. */
@Component({
  selector: 'halvio-status-emoji',
  imports: [EmojiComponent],
  template: '<vyn-emoji [emojiName]="name()" [size]="size()" />',
  styles: `
    :host {
      display: inline-flex;
      flex: none;
    }
  `,
})
export class StatusEmojiComponent {
  readonly emoji = input<string>();
  readonly size = input(24);

  protected readonly name = computed(() => {
    const emoji = this.emoji() || FALLBACK_EMOJI;
    const { baseId, skinTone } = parseEmojiName(emoji);
    return nativeEmojiFor(baseId, skinTone) === null ? FALLBACK_EMOJI : emoji;
  });
}
