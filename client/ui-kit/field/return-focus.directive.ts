import { DOCUMENT, DestroyRef, Directive, EnvironmentInjector, afterNextRender, inject } from '@angular/core';

/** When its element disappears with the focus, what had it before gets it back, such as the button that opened it. */
@Directive({ selector: '[vynReturnFocus]' })
export class ReturnFocusDirective {
  constructor() {
    const document = inject(DOCUMENT);
    const injector = inject(EnvironmentInjector);
    const before = document.activeElement;
    const giveBack = () => {
      if (document.activeElement === document.body && before instanceof HTMLElement) {
        before.focus();
      }
    };
    inject(DestroyRef).onDestroy(() => afterNextRender(giveBack, { injector }));
  }
}
