import { Directive, ElementRef, afterNextRender, inject } from '@angular/core';

/** Gives a text field the focus when it appears, with its text selected, so that typing replaces it. */
@Directive({ selector: 'input[vynSelectOnShow]' })
export class SelectOnShowDirective {
  constructor() {
    const field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;
    afterNextRender(() => {
      field.focus();
      // `select` would take the focus from somebody who is writing.
      field.setSelectionRange(0, field.value.length);
    });
  }
}
