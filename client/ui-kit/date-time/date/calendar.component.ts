import { Component, computed, input, model } from '@angular/core';
import { MatCalendar } from '@angular/material/datepicker';

import { DatePickerHeaderComponent } from './date-picker-header.component';
import { englishDates } from './english-dates';
import { DateFilterType, isSelectable } from './selectable-days';

/** A calendar that stands on the page, for choosing one day. */
@Component({
  selector: 'vyn-calendar',
  imports: [MatCalendar],
  template: `
    <mat-calendar
      [headerComponent]="header"
      [startAt]="startAt()"
      [selected]="value()"
      [dateFilter]="filter()"
      (selectedChange)="value.set($event)"
    />
  `,
  styles: `
    :host {
      display: block;
    }

    :host(.size-small) {
      --mat-datepicker-calendar-text-size: 12px;
      --mat-datepicker-calendar-header-text-size: 12px;
    }

    :host(.size-small) ::ng-deep .mat-calendar-body-cell-content {
      border-radius: 16px;
      font-size: 13px;
    }
  `,
  providers: englishDates,
  host: { '[class.size-small]': `size() === 'small'` },
})
export class CalendarComponent {
  readonly value = model<Date | null>(null);
  /** The calendar opens at the month of this day. */
  readonly startAt = input<Date | null>(null);
  readonly filterType = input<DateFilterType>('none');
  readonly size = input<'medium' | 'small'>('medium');

  protected readonly header = DatePickerHeaderComponent;
  protected readonly filter = computed(() => {
    const type = this.filterType();
    return (date: Date | null) => isSelectable(date, type);
  });
}
