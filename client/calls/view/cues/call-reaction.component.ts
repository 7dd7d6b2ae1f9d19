/*
 * Draws an emoji above its sender's name, or the emoji's code as text if it can't be drawn. A
 * custom picture is tried out by loading it separately, while an emoji without one is looked up
 * among the standard ones.
 */
import { Component, computed, effect, input, signal } from '@angular/core';

import { EmojiComponent } from '@client/ui-kit/emoji/emoji.component';
import { CustomEmoji } from '@client/ui-kit/emoji/emoji-record';

import { emojiNameOf, isStandardEmoji } from '../../tiles/reaction-emoji';

/** One reaction with the name of whoever sent it. */
@Component({
  selector: 'halvio-call-reaction',
  imports: [EmojiComponent],
  template: `
    @if (shortcode(); as shortcode) {
      <span class="shortcode">{{ shortcode }}</span>
    } @else {
      <vyn-emoji [size]="40" [emojiName]="emojiName()" [customEmojiData]="customEmojiData()" />
    }
    <span class="name">{{ participantName() }}</span>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      align-items: center;
      gap: 4px;
      width: max-content;
    }
    .shortcode,
    .name {
      max-width: 160px;
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }
    .shortcode {
      font: var(--type-strong);
    }
    .name {
      padding: 2px 8px;
      border-radius: 10px;
      background: var(--call-shade);
      font: var(--type-label);
    }
  `,
})
export class CallReactionComponent {
  readonly emojiName = input.required<string>();
  readonly participantName = input.required<string>();
  readonly customEmojiData = input<CustomEmoji>();

  /**
   * Holds the address that failed, not a mere flag, so that a new picture isn't rejected because
   * of the one before.
   */
  private readonly failedImage = signal<string | undefined>(undefined);
  private readonly imageUrl = computed(() => this.customEmojiData()?.imageUrl);
  /** The text that stands for an emoji which can't be drawn. */
  protected readonly shortcode = computed(() => {
    const imageUrl = this.imageUrl();
    // A picture counts as drawable until its loading fails, so it shows at first and may then give
    // way to the code. Stripping and adding the colons gives ":wave:" for both "wave" and
    // ":wave:".
    const isDrawn = imageUrl ? imageUrl !== this.failedImage() : isStandardEmoji(this.emojiName());
    return isDrawn ? undefined : `:${emojiNameOf(this.emojiName())}:`;
  });

  constructor() {
    effect(() => {
      const imageUrl = this.imageUrl();
      if (imageUrl) {
        const image = new Image();
        // The handler is set before the source, so that no error can be missed.
        image.onerror = () => this.failedImage.set(imageUrl);
        image.src = imageUrl;
      }
    });
  }
}
