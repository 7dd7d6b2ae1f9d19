import { DestroyRef, Directive, afterNextRender, inject, input, output, signal } from '@angular/core';

const STILL_MS = 200;

/** What collapse, fade and slide share: timing, and stillness while a screen builds itself up. */
@Directive()
export abstract class AnimationBaseDirective {
  /** In seconds. */
  readonly animationDuration = input(0.3);
  readonly animationEasing = input('ease-in-out');
  /** Seconds before an entering animation. */
  readonly animationEnterDelay = input(0);

  readonly handleAnimationStart = output();
  readonly handleAnimationEnd = output();

  /** False during the first 200 ms: what a new screen shows is simply there. */
  protected readonly shouldAnimate = signal(false);

  constructor() {
    const destroyRef = inject(DestroyRef);
    afterNextRender(() => {
      const timer = setTimeout(() => this.shouldAnimate.set(true), STILL_MS);
      destroyRef.onDestroy(() => clearTimeout(timer));
    });
  }
}
