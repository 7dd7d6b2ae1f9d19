import { DestroyRef, Directive, ElementRef, afterNextRender, inject } from '@angular/core';

import { CornerRoom } from './corner-room';
import { EDGE } from './stack-layout';

/** A bar at the window's lower edge that corner cards don't cover. */
@Directive({ selector: '[vynClearOfCards]' })
export class ClearOfCardsDirective {
  constructor() {
    const bar = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const room = inject(CornerRoom);
    const measure = () => {
      const { top, bottom, height } = bar.getBoundingClientRect();
      // A bar that stands higher, as in a floating window, isn't in the way of the cards.
      const isAtEdge = height > 0 && window.innerHeight - bottom < EDGE;
      room.setBar(bar, isAtEdge ? window.innerHeight - top : 0);
    };
    let observer: ResizeObserver | undefined;
    afterNextRender(() => {
      if (typeof ResizeObserver !== 'undefined') {
        observer = new ResizeObserver(measure);
        observer.observe(bar);
      }
    });
    inject(DestroyRef).onDestroy(() => {
      observer?.disconnect();
      room.removeBar(bar);
    });
  }
}
