import { DestroyRef, Directive, ElementRef, afterNextRender, inject, signal } from '@angular/core';

/**
 * Sets `--scroll-bar` to the width of a scroller's scroll bar, which is 0 on some systems. Rows subtract it
 * from their right margin, so that they end in line with everything else.
 */
@Directive({ selector: '[vynScrollBarRoom]', host: { '[style.--scroll-bar.px]': 'width()' } })
export class ScrollBarRoomDirective {
  private readonly scroller = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly width = signal(0);

  constructor() {
    // Most lists are hidden at first, and the bar comes and goes with the content.
    const observer = new ResizeObserver(() =>
      this.width.set(this.scroller.offsetWidth - this.scroller.clientWidth),
    );
    afterNextRender(() => observer.observe(this.scroller));
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}
