import { Directive, ElementRef, afterNextRender, inject, signal } from '@angular/core';

/**
 * Tells what is in a scroller how wide its scroll bar is, as `--scroll-bar`: not everywhere does it have a width. Rows
 * that leave so much less room at their end stop where everything else does.
 */
@Directive({ selector: '[vynScrollBarRoom]', host: { '[style.--scroll-bar.px]': 'width()' } })
export class ScrollBarRoomDirective {
  private readonly scroller = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly width = signal(0);

  constructor() {
    afterNextRender(() => this.width.set(this.scroller.offsetWidth - this.scroller.clientWidth));
  }
}
