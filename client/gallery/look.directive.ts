import { Directive, input } from '@angular/core';

/** Adds classes from data; a `[class]` binding would hide the static class that a button is found by. */
@Directive({ selector: '[look]', host: { '[class]': 'look()' } })
export class LookDirective {
  readonly look = input.required<string>();
}
