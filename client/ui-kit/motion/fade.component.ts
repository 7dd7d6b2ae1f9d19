import { Component, DOCUMENT, computed, effect, inject, input, linkedSignal, signal } from '@angular/core';

import { AnimationBaseDirective } from './animation-base.directive';

/** Fades its content in and out; the content stays in the page until it has faded. */
@Component({
  selector: 'vyn-fade',
  template: `
    @if (isMounted()) {
      <div
        class="fade"
        [class.vyn-fade-in]="isVisible() && !skipEnterAnimation()"
        [class.vyn-fade-out]="!isVisible() && !skipLeaveAnimation()"
        [class.no-animation]="isStill()"
        [inert]="!isVisible()"
        [style.--vyn-fade-dur]="animationDuration() + 's'"
        [style.--vyn-fade-ease]="animationEasing()"
        [style.--vyn-fade-enter-delay]="enterDelay() + 's'"
        [style.--vyn-fade-vertical-offset]="verticalOffset() + 'px'"
        [style.--vyn-fade-leave-start]="isEntering() ? 0 : 1"
      >
        <ng-content />
      </div>
    }
  `,
  styleUrl: './fade.component.scss',
})
export class FadeComponent extends AnimationBaseDirective {
  readonly isVisible = input.required<boolean>();
  /** Delays the appearance by one duration, so that what it replaces can disappear first. */
  readonly deferEnter = input(false);
  /** Pixels that the content moves while it fades. */
  readonly verticalOffset = input(0);
  readonly skipEnterAnimation = input(false);
  readonly skipLeaveAnimation = input(false);
  /** Also animates content that is visible from the start. */
  readonly animateInit = input(false);

  protected readonly isMounted = signal(false);
  /** True while the content appears. A fade-out during that time has to start from transparent. */
  protected readonly isEntering = signal(false);
  protected readonly enterDelay = computed(() =>
    this.deferEnter() ? this.animationDuration() : this.animationEnterDelay(),
  );

  /**
   * Content that was visible before animations were allowed isn't animated until it changes, since it would
   * flash.
   */
  protected readonly isStill = linkedSignal<{ visible: boolean; canMove: boolean }, boolean>({
    source: () => ({ visible: this.isVisible(), canMove: this.shouldAnimate() || this.animateInit() }),
    computation: ({ visible, canMove }, before) =>
      !canMove || (before?.value === true && before.source.visible === visible),
  });

  constructor() {
    super();
    const view = inject(DOCUMENT).defaultView;
    const prefersStillness = () => view?.matchMedia?.('(prefers-reduced-motion: reduce)').matches ?? false;

    effect((onCleanup) => {
      const isVisible = this.isVisible();
      const canMove = this.shouldAnimate();
      const enterDelay = this.enterDelay();
      const duration = this.animationDuration();
      const skips = isVisible ? this.skipEnterAnimation() : this.skipLeaveAnimation();

      if (isVisible) {
        this.isMounted.set(true);
      } else if (this.animateInit() && !canMove) {
        this.isMounted.set(false);
        return;
      }

      const isReduced = prefersStillness();
      const startMs = isVisible && !isReduced ? enterDelay * 1000 : 0;
      const endMs = startMs + (isReduced || skips ? 0 : duration * 1000);
      if (isVisible) {
        this.isEntering.set(true);
      }

      const end = () => {
        this.isEntering.set(false);
        if (!isVisible) {
          this.isMounted.set(false);
        }
        this.handleAnimationEnd.emit();
      };
      const startTimer = startMs && setTimeout(() => this.handleAnimationStart.emit(), startMs);
      if (!startMs) {
        this.handleAnimationStart.emit();
      }
      const endTimer = endMs && setTimeout(end, endMs);
      if (!endMs) {
        end();
      }

      onCleanup(() => {
        clearTimeout(startTimer);
        clearTimeout(endTimer);
      });
    });
  }
}
