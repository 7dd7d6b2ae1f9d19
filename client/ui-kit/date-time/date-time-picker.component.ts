import { Component, input, linkedSignal, model } from '@angular/core';

import { DateUtils, TimeOfDay } from '@client/core/dates/date-utils';

import { DatePickerComponent } from './date/date-picker.component';
import { DateFilterType } from './date/selectable-days';
import { TimePickerComponent } from './time/time-picker.component';

interface Parts {
  readonly date?: Date | undefined;
  readonly time?: TimeOfDay | undefined;
}

/** A date and a time side by side. There is a value once both are chosen. */
@Component({
  selector: 'vyn-date-time-picker',
  imports: [DatePickerComponent, TimePickerComponent],
  template: `
    <vyn-date-picker
      triggerType="input"
      [filterType]="filterType()"
      [value]="parts().date"
      (valueChange)="change({ date: $event })"
    />
    <vyn-time-picker triggerType="input" [value]="parts().time" (valueChange)="change({ time: $event })" />
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: repeat(2, minmax(0, 1fr));
      gap: 8px;
    }
  `,
})
export class DateTimePickerComponent {
  readonly value = model<Date>();
  readonly filterType = input<DateFilterType>('none');

  /** The two parts. While one is missing there is no value, but the other part is kept. */
  protected readonly parts = linkedSignal<Date | undefined, Parts>({
    source: this.value,
    computation: (value, previous) =>
      previous && combine(previous.value)?.getTime() === value?.getTime() ? previous.value : split(value),
  });

  protected change(part: Parts): void {
    this.parts.update((parts) => ({ ...parts, ...part }));
    this.value.set(combine(this.parts()));
  }
}

function split(value: Date | undefined): Parts {
  return value ? { date: value, time: DateUtils.getTime(value) } : {};
}

function combine({ date, time }: Parts): Date | undefined {
  return date && time && DateUtils.combineDateAndTime(date, time);
}
