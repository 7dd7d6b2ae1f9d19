import { Component, input } from '@angular/core';

/** A few words about what the pointer rests on. */
@Component({ selector: 'halvio-message-tooltip', template: '{{ text() }}', host: { role: 'tooltip' } })
export class TooltipComponent {
  readonly text = input.required<string>();
}
