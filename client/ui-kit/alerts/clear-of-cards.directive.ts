import { DestroyRef, Directive, ElementRef, afterNextRender, inject } from '@angular/core';

import { DraggableWindowDirective } from '../scroll/draggable-window.directive';
import { CornerRoom } from './corner-room';

/** A bar, at the window's lower edge or in a floating window, that corner cards don't cover. */
@Directive({ selector: '[vynClearOfCards]' })
export class ClearOfCardsDirective {
  constructor() {
    const bar = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const room = inject(CornerRoom);
    const measure = () => {
      const { left, right, top, bottom } = bar.getBoundingClientRect();
      const { innerWidth: width, innerHeight: height } = window;
      room.setBar(bar, {
        left: width - left,
        right: width - right,
        top: height - top,
        bottom: height - bottom,
      });
    };
    let observer: ResizeObserver | undefined;
    afterNextRender(() => {
      if (typeof ResizeObserver !== 'undefined') {
        observer = new ResizeObserver(measure);
        observer.observe(bar);
      }
    });
    const moves = inject(DraggableWindowDirective, { optional: true })?.settled.subscribe(measure);
    inject(DestroyRef).onDestroy(() => {
      observer?.disconnect();
      moves?.unsubscribe();
      room.removeBar(bar);
    });
  }
}
