import { DestroyRef, Directive, ElementRef, effect, inject, untracked } from '@angular/core';

import { LoggerService } from '@client/core/logging/logger.service';
import { ReducedMotionFacade } from '@client/core/motion/reduced-motion.facade';

import { EmojiStandIns } from './emoji-stand-ins';
import { MessageEmoji } from './message-emoji';

/** Lets the org's animated emoji in a text come to rest, for people who want less motion. */
@Directive({ selector: '[halvioMessageCustomEmojiReducedMotion]' })
export class CustomEmojiReducedMotionDirective {
  private standIns: EmojiStandIns | undefined;

  constructor() {
    const text = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const logger = inject(LoggerService);
    const reducedMotion = inject(ReducedMotionFacade).isActive;
    const customEmoji = inject(MessageEmoji).customEmojiMap;
    effect(() => {
      if (reducedMotion()) {
        const known = customEmoji();
        this.standIns ??= new EmojiStandIns(text, logger);
        untracked(() => this.standIns?.update(known));
      } else {
        this.remove();
      }
    });
    inject(DestroyRef).onDestroy(() => this.remove());
  }

  private remove(): void {
    this.standIns?.destroy();
    this.standIns = undefined;
  }
}
