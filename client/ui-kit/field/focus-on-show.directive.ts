import { Directive, ElementRef, afterNextRender, inject } from '@angular/core';

/** Takes the focus when it appears, so that keyboard and screen reader continue there. */
@Directive({ selector: '[vynFocusOnShow]' })
export class FocusOnShowDirective {
  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => host.focus());
  }
}
