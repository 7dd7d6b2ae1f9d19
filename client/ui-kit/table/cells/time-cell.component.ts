import { DatePipe } from '@angular/common';
import { Component, input } from '@angular/core';

/** A day and, below it, the time of that day, for tables. */
@Component({
  selector: 'vyn-time-cell',
  imports: [DatePipe],
  template: `
    <time [attr.datetime]="time()">
      {{ time() | date: 'MMM dd, yyyy' }}
      <span>&#64; {{ time() | date: 'hh:mm a' }}</span>
    </time>
  `,
  styles: `
    time {
      display: grid;
      font: var(--type-text);
      font-variant-numeric: tabular-nums;
      white-space: nowrap;
    }

    span {
      color: var(--color-text-secondary);
      font: var(--type-label);
    }
  `,
})
export class TimeCellComponent {
  readonly time = input.required<string>();
}
