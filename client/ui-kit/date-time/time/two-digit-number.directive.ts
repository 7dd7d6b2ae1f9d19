import { Directive, ElementRef, afterNextRender, booleanAttribute, inject, input } from '@angular/core';
import { NgControl } from '@angular/forms';

import { twoDigits } from './two-digits';

/** Keeps a text field to a number of at most two digits. */
@Directive({
  selector: 'input[vynTwoDigitNumber]',
  host: { '(focus)': 'select()', '(blur)': 'pad()' },
})
export class TwoDigitNumberDirective {
  /** Shows a single digit with a zero before it. The form control keeps the number as typed. */
  readonly padSingleDigits = input(false, { transform: booleanAttribute });
  readonly maxValue = input<number>();

  private readonly field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;
  private readonly control = inject(NgControl, { self: true });

  constructor() {
    // In the capture phase, so that the form control sees only the corrected text.
    for (const type of ['input', 'compositionend']) {
      this.field.addEventListener(type, (event) => this.tidy(event), { capture: true });
    }
    // Some controls write their first value only after the view is ready.
    afterNextRender(() => setTimeout(() => this.padFirstValue()));
  }

  /** A full field takes no more digits, so the first one that is typed replaces those that are there. */
  protected select(): void {
    // When a field is shown and focused at once, its control writes the value a moment later.
    queueMicrotask(() => this.field.select());
  }

  protected pad(): void {
    if (this.padSingleDigits() && this.field.value.length === 1) {
      this.field.value = `0${this.field.value}`;
    }
  }

  private padFirstValue(): void {
    const value = Number(this.control.value ?? this.field.value);
    // Leaves the field alone if the person has begun to type meanwhile.
    if (this.padSingleDigits() && !this.control.dirty && value >= 1 && value <= 9) {
      this.field.value = `0${value}`;
    }
  }

  private tidy(event: Event): void {
    if (event instanceof InputEvent && event.isComposing) {
      return;
    }
    const text = twoDigits(this.field.value, this.maxValue());
    if (text !== this.field.value) {
      const caret = Math.min(this.field.selectionStart ?? text.length, text.length);
      this.field.value = text;
      this.field.setSelectionRange(caret, caret);
    }
  }
}
