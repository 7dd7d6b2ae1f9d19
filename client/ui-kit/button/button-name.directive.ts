import { Directive, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

/** Names a button that shows only an icon: for screen readers, and for the pointer in a tooltip. */
@Directive({
  selector: '[vynName]',
  hostDirectives: [{ directive: MatTooltip, inputs: ['matTooltip: vynName'] }],
  host: { '[attr.aria-label]': 'vynName()' },
})
export class ButtonNameDirective {
  readonly vynName = input.required<string>();
}
