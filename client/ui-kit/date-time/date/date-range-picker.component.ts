import { NgClass } from '@angular/common';
import {
  Component,
  ElementRef,
  booleanAttribute,
  computed,
  effect,
  input,
  model,
  signal,
  viewChild,
} from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import {
  MatDateRangeInput,
  MatDateRangePicker,
  MatDatepickerActions,
  MatDatepickerApply,
  MatDatepickerCancel,
  MatEndDate,
  MatStartDate,
} from '@angular/material/datepicker';

import { ButtonComponent } from '../../button/button.component';
import { Calendar_Fill } from '../../icons/generated/Calendar_Fill';
import { Icon } from '../../icons/icon';
import { DatePickerHeaderComponent } from './date-picker-header.component';
import { DateRange } from './date-range';
import { englishDates, formatDate } from './english-dates';
import { isSelectable } from './selectable-days';

/** A button that opens a calendar for choosing a stretch of days up to today. */
@Component({
  selector: 'vyn-date-range-picker',
  imports: [
    ButtonComponent,
    MatDateRangeInput,
    MatDateRangePicker,
    MatDatepickerActions,
    MatDatepickerApply,
    MatDatepickerCancel,
    MatEndDate,
    MatStartDate,
    NgClass,
    ReactiveFormsModule,
  ],
  templateUrl: './date-range-picker.component.html',
  styleUrls: ['./date-picker.component.scss', './date-range-picker.component.scss'],
  providers: englishDates,
})
export class DateRangePickerComponent {
  readonly value = model<DateRange>();
  readonly icon = input<Icon>(Calendar_Fill);
  readonly placeholder = input('Choose a date range');
  readonly dateFormatOptions = input<Intl.DateTimeFormatOptions>({ month: 'short', day: 'numeric' });
  readonly triggerSize = input<'small' | 'medium' | 'large' | 'x-large'>('medium');
  /** The variant class of the button. */
  readonly triggerStyle = input('secondary');
  /** Colours the trigger while a range is set. */
  readonly updateTriggerColor = input(false, { transform: booleanAttribute });
  /** Adds "OK", which confirms the choice, and "Clear". */
  readonly allowClear = input(false, { transform: booleanAttribute });

  protected readonly header = DatePickerHeaderComponent;
  protected readonly isOpen = signal(false);
  protected readonly isSelectable = (date: Date | null) => isSelectable(date, 'future');
  protected readonly text = computed(() => {
    const range = this.value();
    const format = (date: Date | undefined) => formatDate(date, this.dateFormatOptions());
    return range ? `${format(range.startDate)} - ${format(range.endDate)}` : this.placeholder();
  });
  protected readonly isHighlighted = computed(() => {
    const range = this.value();
    return this.updateTriggerColor() && !!range?.startDate && !!range.endDate;
  });

  /** The range that the calendar shows. It becomes the value when the calendar closes. */
  protected readonly form = new FormGroup({
    startDate: new FormControl<Date | null>(null),
    endDate: new FormControl<Date | null>(null),
  });
  private readonly picker = viewChild<MatDateRangePicker<Date>>(MatDateRangePicker);
  private readonly trigger = viewChild.required<unknown, ElementRef<HTMLElement>>('trigger', {
    read: ElementRef,
  });

  constructor() {
    effect(() => {
      const range = this.value();
      this.form.reset({ startDate: range?.startDate ?? null, endDate: range?.endDate ?? null });
      if (!range) {
        this.picker()?.close();
      }
    });
  }

  protected commit(): void {
    this.isOpen.set(false);
    this.trigger().nativeElement.focus();
    const { startDate, endDate } = this.form.getRawValue();
    if (this.form.dirty && (startDate || endDate)) {
      this.value.set({ startDate: startDate ?? undefined, endDate: endDate ?? undefined });
    }
  }

  protected clear(): void {
    this.form.reset();
    this.value.set(undefined);
    this.picker()?.close();
  }
}
