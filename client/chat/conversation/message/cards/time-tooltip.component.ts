import { Component, input } from '@angular/core';

/** The whole time of a message. */
@Component({ selector: 'halvio-time-tooltip', template: '{{ text() }}', host: { role: 'tooltip' } })
export class TimeTooltipComponent {
  readonly text = input.required<string>();
}
