import { Component, computed, input } from '@angular/core';

import { AnimatedImageComponent } from '@client/core/motion/animated-image.component';

import {
  emojiSpriteClass,
  nativeEmojiFor,
  parseEmojiName,
  spriteCellFor,
  useNativeEmoji,
} from './emoji-index';
import { CustomEmoji } from './emoji-record';

/** One emoji: an image of the org's own, the system's text, or a cell of the sprite sheet. */
@Component({
  selector: 'vyn-emoji',
  imports: [AnimatedImageComponent],
  template: `
    @if (customImage(); as custom) {
      <halvio-animated-image
        [src]="custom.src"
        [alt]="custom.name"
        [style.width.px]="size()"
        [style.height.px]="size()"
        [attr.data-pw]="'emoji-' + custom.id"
      />
    } @else if (name()) {
      @if (!native()) {
        <span class="unknown" [attr.data-pw]="'emoji-' + name()">:{{ name() }}:</span>
      } @else if (isNative) {
        <span class="emoji-native" [style.font-size.px]="size()" [attr.data-pw]="'emoji-' + name()">{{
          native()
        }}</span>
      } @else {
        <span
          role="img"
          [class]="spriteClass()"
          [style.width.px]="size()"
          [style.height.px]="size()"
          [attr.aria-label]="native()"
          [attr.data-pw]="'emoji-' + name()"
        ></span>
      }
    }
  `,
  styles: `
    :host {
      display: inline-flex;
      align-items: center;
      justify-content: center;
      vertical-align: middle;
    }
    .emoji-native {
      color: var(--color-text-primary);
      font-family: var(--font-emoji), sans-serif;
      line-height: 1;
    }
    .unknown {
      font-size: 12px;
    }
  `,
})
export class EmojiComponent {
  /** ":name:" or "name", with or without a skin tone. */
  readonly emojiName = input<string>();
  /** Pixels. */
  readonly size = input(24);
  /** Shows this emoji instead of looking up the name. */
  readonly customEmojiData = input<CustomEmoji>();

  protected readonly isNative = useNativeEmoji;

  protected readonly name = computed(() => (this.emojiName() ?? '').replace(/^:/, '').replace(/:$/, ''));
  private readonly parsed = computed(() => parseEmojiName(this.name()));

  protected readonly native = computed(() => {
    const { baseId, skinTone } = this.parsed();
    return nativeEmojiFor(baseId, skinTone);
  });
  protected readonly spriteClass = computed(() => {
    const { baseId, skinTone } = this.parsed();
    return emojiSpriteClass(spriteCellFor(baseId, skinTone));
  });
  protected readonly customImage = computed(() => {
    const { id, name = '', imageUrl: src } = this.customEmojiData() ?? {};
    return src ? { src, name, id: id ?? name } : undefined;
  });
}
