import { Directive, ElementRef, afterNextRender, booleanAttribute, inject, input } from '@angular/core';

/** Takes the focus when it appears, so that keyboard and screen reader continue there. */
@Directive({ selector: '[vynFocusOnShow]' })
export class FocusOnShowDirective {
  readonly vynFocusOnShow = input(true, { transform: booleanAttribute });

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => {
      if (this.vynFocusOnShow()) {
        host.focus();
        if (host.ownerDocument.activeElement !== host) {
          // A component that only wraps its field can't have the focus itself.
          host.querySelector('input')?.focus();
        }
      }
    });
  }
}
