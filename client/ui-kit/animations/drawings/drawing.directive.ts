import { Directive, computed, inject, input } from '@angular/core';

import { ReducedMotionFacade } from '@client/core/motion/reduced-motion.facade';

/**
 * What the drawings behind `vyn-rive` share. The class `active` says what is to be seen, `moving` whether it
 * may move: without motion the same style sheet gives a still picture of the state.
 */
@Directive({ host: { '[class.active]': 'state() > 0', '[class.moving]': 'isMoving()' } })
export abstract class DrawingDirective {
  readonly state = input.required<number>();
  readonly play = input(true);

  private readonly reducedMotion = inject(ReducedMotionFacade);
  protected readonly isMoving = computed(
    () => this.state() > 0 && this.play() && !this.reducedMotion.isActive(),
  );
}
