import { Directive, ElementRef, inject } from '@angular/core';

import { EventUtils } from '@client/core/utils/event-utils';

/**
 * Makes one click of a double click. Many people open folders with one, and the second click would land on whatever the
 * folder brings under the pointer.
 */
@Directive({ selector: '[halvioOneClick]' })
export class OneClickDirective {
  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const stop = (event: MouseEvent) => {
      // In a field, a double click selects a word.
      if (event.detail > 1 && !(event.target instanceof HTMLInputElement)) {
        EventUtils.preventBubble(event);
      }
    };
    host.addEventListener('mousedown', stop, { capture: true });
    host.addEventListener('click', stop, { capture: true });
  }
}
