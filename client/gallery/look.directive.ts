import { Directive, input } from '@angular/core';

/** Adds classes from data. A `[class]` binding would hide the static class that buttons are matched by. */
@Directive({ selector: '[look]', host: { '[class]': 'look()' } })
export class LookDirective {
  readonly look = input.required<string>();
}
