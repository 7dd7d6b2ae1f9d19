import { DestroyRef, Directive, afterNextRender, inject, input, output, signal } from '@angular/core';

const STILL_MS = 200;

/** The shared part of collapse, fade and slide: their timing, and no motion while a screen is being built. */
@Directive()
export abstract class AnimationBaseDirective {
  /** In seconds. */
  readonly animationDuration = input(0.3);
  readonly animationEasing = input('ease-in-out');
  /** In seconds; delays an entering animation. */
  readonly animationEnterDelay = input(0);

  readonly handleAnimationStart = output();
  readonly handleAnimationEnd = output();

  /** False during the first 200 ms, because the content of a new screen shouldn't be animated. */
  protected readonly shouldAnimate = signal(false);

  constructor() {
    const destroyRef = inject(DestroyRef);
    afterNextRender(() => {
      const timer = setTimeout(() => this.shouldAnimate.set(true), STILL_MS);
      destroyRef.onDestroy(() => clearTimeout(timer));
    });
  }
}
