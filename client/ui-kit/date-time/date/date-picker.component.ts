import { Component, computed, input, model, signal } from '@angular/core';
import { MatDatepicker, MatDatepickerInput } from '@angular/material/datepicker';

import { Calendar_Fill } from '../../icons/generated/Calendar_Fill';
import { Icon } from '../../icons/icon';
import { PickerTriggerComponent, TriggerType } from '../picker-trigger.component';
import { DatePickerHeaderComponent } from './date-picker-header.component';
import { englishDates, formatDate } from './english-dates';
import { DateFilterType, isSelectable } from './selectable-days';

/** A button or field that opens a calendar for choosing one day. */
@Component({
  selector: 'vyn-date-picker',
  imports: [MatDatepicker, MatDatepickerInput, PickerTriggerComponent],
  template: `
    <vyn-picker-trigger
      #trigger
      kind="date"
      [type]="triggerType()"
      [icon]="icon()"
      [text]="text()"
      [isEmpty]="!value()"
      [isOpen]="isOpen()"
      (press)="picker.open()"
    />
    <input
      class="anchor"
      [matDatepicker]="picker"
      [matDatepickerFilter]="filter()"
      [value]="value() ?? null"
      (dateChange)="value.set($event.value ?? undefined)"
    />
    <!-- Material gives the focus back later, and until then a calendar that opens anew would count as closed. -->
    <mat-datepicker
      #picker
      [restoreFocus]="false"
      [calendarHeaderComponent]="header"
      (opened)="isOpen.set(true)"
      (closed)="isOpen.set(false); trigger.focus()"
    />
  `,
  styleUrl: './date-picker.component.scss',
  providers: englishDates,
})
export class DatePickerComponent {
  readonly value = model<Date>();
  readonly triggerType = input<TriggerType>('button');
  readonly filterType = input<DateFilterType>('none');
  readonly icon = input<Icon>(Calendar_Fill);
  readonly dateFormatOptions = input<Intl.DateTimeFormatOptions>({
    month: 'short',
    day: 'numeric',
    year: 'numeric',
  });

  protected readonly header = DatePickerHeaderComponent;
  protected readonly isOpen = signal(false);
  protected readonly text = computed(() => {
    const value = this.value();
    return value ? formatDate(value, this.dateFormatOptions()) : 'Choose a date';
  });
  protected readonly filter = computed(() => {
    const type = this.filterType();
    return (date: Date | null) => isSelectable(date, type);
  });
}
