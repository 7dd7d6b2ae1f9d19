import { Component, ElementRef, ViewEncapsulation, effect, input, untracked, viewChild } from '@angular/core';

import { AnimationBaseDirective } from './animation-base.directive';

/** Expands and collapses its content, which is in the page only while it is open. */
@Component({
  selector: 'vyn-collapse',
  template: `
    @if (!isCollapsed()) {
      <div
        #folds
        class="vyn-collapse"
        [class.no-animation]="!shouldAnimate()"
        [style.--vyn-collapse-dur]="animationDuration() + 's'"
        [style.--vyn-collapse-ease]="animationEasing()"
        [style.--vyn-collapse-delay]="animationEnterDelay() + 's'"
        [animate.enter]="'vyn-collapse-enter-' + orientation()"
        [animate.leave]="'vyn-collapse-leave-' + orientation()"
      >
        <div class="content"><ng-content /></div>
      </div>
    }
  `,
  styleUrl: './collapse.component.scss',
  encapsulation: ViewEncapsulation.None,
})
export class CollapseComponent extends AnimationBaseDirective {
  readonly isCollapsed = input.required<boolean>();
  readonly orientation = input<'vertical' | 'horizontal'>('vertical');

  private readonly folds = viewChild<ElementRef<HTMLElement>>('folds');

  constructor() {
    super();
    effect(() => {
      const leaving = this.isCollapsed() && untracked(this.folds)?.nativeElement;
      if (leaving) {
        // The content stays in the page until it has folded up. Meanwhile it must not keep the focus, which would be
        // lost with it.
        leaving.inert = true;
      }
    });
  }
}
