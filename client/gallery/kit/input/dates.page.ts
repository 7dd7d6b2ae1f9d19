import { CdkMenu, CdkMenuTrigger } from '@angular/cdk/menu';
import { DatePipe, JsonPipe } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';

import { TimeOfDay } from '@client/core/dates/date-utils';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { CalendarComponent } from '@client/ui-kit/date-time/date/calendar.component';
import { DatePickerComponent } from '@client/ui-kit/date-time/date/date-picker.component';
import { DateRange } from '@client/ui-kit/date-time/date/date-range';
import { DateRangePickerComponent } from '@client/ui-kit/date-time/date/date-range-picker.component';
import { DateTimePickerCardComponent } from '@client/ui-kit/date-time/date-time-picker-card.component';
import { DateTimePickerComponent } from '@client/ui-kit/date-time/date-time-picker.component';
import { TimeInputComponent } from '@client/ui-kit/date-time/time/time-input.component';
import { TimePickerComponent } from '@client/ui-kit/date-time/time/time-picker.component';
import { TwoDigitNumberDirective } from '@client/ui-kit/date-time/time/two-digit-number.directive';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';

import { ClearAfterDialog } from './clear-after-dialog';

/** Everything that takes a day or a time. */
@Component({
  selector: 'gallery-dates',
  imports: [
    ButtonComponent,
    CalendarComponent,
    CdkMenu,
    CdkMenuTrigger,
    DatePickerComponent,
    DatePipe,
    DateRangePickerComponent,
    DateTimePickerCardComponent,
    DateTimePickerComponent,
    JsonPipe,
    ReactiveFormsModule,
    TimeInputComponent,
    TimePickerComponent,
    TwoDigitNumberDirective,
  ],
  templateUrl: './dates.page.html',
  styleUrls: ['../../examples.scss', './dates.page.scss'],
  host: { role: 'main' },
})
export class DatesPage {
  private readonly dialogs = inject(DialogService);

  protected readonly day = signal<Date | null>(new Date(2026, 2, 12));
  protected readonly start = signal<Date | undefined>(new Date(2025, 0, 5));
  protected readonly due = signal<Date | undefined>(undefined);
  protected readonly range = signal<DateRange | undefined>(undefined);
  protected readonly audited = signal<DateRange | undefined>({
    startDate: new Date(2026, 2, 3),
    endDate: new Date(2026, 2, 12),
  });
  protected readonly time = signal<TimeOfDay | undefined>({ hours: 12, minutes: 30 });
  protected readonly alarm = signal<TimeOfDay | undefined>(undefined);
  protected readonly clearAfter = signal<Date | undefined>(undefined);
  protected readonly dueDate = signal<Date | null>(new Date(2026, 2, 12));
  protected readonly dueTime = signal<TimeOfDay | null>({ hours: 15, minutes: 5 });
  protected readonly seats = new FormControl('7');

  protected openDialog(): void {
    this.dialogs.open(ClearAfterDialog, { data: { allowDismiss: true, title: 'Clear status' } });
  }
}
