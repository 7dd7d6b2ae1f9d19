import { Directive, ElementRef, afterNextRender, inject } from '@angular/core';

/** Takes the focus when it appears: keyboard and screen reader go on where the page now is. */
@Directive({ selector: '[vynFocusOnShow]' })
export class FocusOnShowDirective {
  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => host.focus());
  }
}
