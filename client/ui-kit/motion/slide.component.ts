import { Component, computed, input } from '@angular/core';

import { AnimationBaseDirective } from './animation-base.directive';

/** One page of several that push each other sideways. The pages share a positioned parent. */
@Component({
  selector: 'vyn-slide',
  template: `
    @if (isActive()) {
      <div
        class="page"
        [class.dir-forward]="isForward()"
        [class.dir-backward]="!isForward()"
        [class.no-animation]="!shouldAnimate()"
        [style.--vyn-slide-dur]="animationDuration() + 's'"
        [style.--vyn-slide-ease]="animationEasing()"
        [animate.enter]="isForward() ? 'enter-from-right' : 'enter-from-left'"
        [animate.leave]="isForward() ? 'leave-to-left' : 'leave-to-right'"
      >
        <ng-content />
      </div>
    }
  `,
  styleUrl: './slide.component.scss',
})
export class SlideComponent extends AnimationBaseDirective {
  readonly isActive = input.required<boolean>();
  readonly direction = input<'forward' | 'backward'>();

  protected readonly isForward = computed(() => this.direction() !== 'backward');
}
