import { Directive, ElementRef, effect, inject, input } from '@angular/core';

import { ReducedMotionFacade } from './reduced-motion.facade';

const DEFAULT_LIMIT = 3;

/** A video that repeats, while motion is reduced only a few times. */
@Directive({ selector: 'video[halvioLoopLimit]' })
export class LoopLimitDirective {
  readonly halvioLoopLimit = input(DEFAULT_LIMIT, {
    transform: (value: unknown) => (typeof value === 'number' ? value : Number(value) || DEFAULT_LIMIT),
  });

  constructor() {
    const video = inject<ElementRef<HTMLVideoElement>>(ElementRef).nativeElement;
    const reducedMotion = inject(ReducedMotionFacade);
    effect((onCleanup) => {
      const limit = this.halvioLoopLimit();
      video.loop = !reducedMotion.isActive();
      if (video.loop) {
        return;
      }
      let plays = 0;
      const onEnded = () => {
        if (++plays < limit) {
          // If the browser refuses to play it again, the video just stops.
          video.play().catch(() => undefined);
        }
      };
      video.addEventListener('ended', onEnded);
      onCleanup(() => video.removeEventListener('ended', onEnded));
    });
  }
}
