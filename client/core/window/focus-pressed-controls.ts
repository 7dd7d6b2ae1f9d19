import { DOCUMENT, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent } from 'rxjs';

/**
 * Gives buttons the focus when they are pressed, so that menus and dialogs can return it to them. Safari does that only
 * for those with a tabindex. Call it in the constructor of the root component.
 */
export function focusPressedControls(): void {
  fromEvent(inject(DOCUMENT), 'pointerdown', { capture: true })
    .pipe(takeUntilDestroyed())
    .subscribe(({ target }) => {
      const control = (target as Element).closest<HTMLElement>('button, input');
      if (control && !control.hasAttribute('tabindex')) {
        control.tabIndex = 0;
      }
    });
}
