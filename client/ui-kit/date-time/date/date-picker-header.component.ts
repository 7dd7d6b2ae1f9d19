import { Component, ElementRef, ViewEncapsulation, afterNextRender, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { DateAdapter } from '@angular/material/core';
import { MatCalendar, MatCalendarView, yearsPerPage } from '@angular/material/datepicker';
import { map, startWith } from 'rxjs';

import { ButtonNameDirective } from '../../button/button-name.directive';
import { ButtonComponent } from '../../button/button.component';
import { Navigate_Next } from '../../icons/generated/Navigate_Next';
import { Navigate_Previous } from '../../icons/generated/Navigate_Previous';

/** Leads every calendar of the kit to another month or year, and brings the calendars' look with it. */
@Component({
  selector: 'vyn-date-picker-header',
  imports: [ButtonComponent, ButtonNameDirective],
  templateUrl: './date-picker-header.component.html',
  styleUrl: './date-picker-header.component.scss',
  encapsulation: ViewEncapsulation.None,
})
export class DatePickerHeaderComponent {
  protected readonly icons = { Navigate_Next, Navigate_Previous };

  private readonly calendar = inject<MatCalendar<Date>>(MatCalendar);
  private readonly dates = inject<DateAdapter<Date>>(DateAdapter);

  protected readonly shown = toSignal(
    this.calendar.stateChanges.pipe(
      startWith(undefined),
      map(() => ({
        month: this.dates.getMonthNames('short')[this.calendar.activeDate.getMonth()],
        year: this.dates.getYearName(this.calendar.activeDate),
        view: this.calendar.currentView,
      })),
    ),
    { requireSync: true },
  );

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // Only Material's own form fields give the popup an accessible name.
    afterNextRender(() =>
      host.closest('.mat-datepicker-content-container')?.setAttribute('aria-label', 'Calendar'),
    );
  }

  protected moveMonths(count: number): void {
    this.calendar.activeDate = this.dates.addCalendarMonths(this.calendar.activeDate, count);
  }

  /** Moves by whole pages while years are shown. */
  protected moveYears(count: number): void {
    const step = this.calendar.currentView === 'multi-year' ? yearsPerPage : 1;
    this.calendar.activeDate = this.dates.addCalendarYears(this.calendar.activeDate, count * step);
  }

  protected toggle(view: MatCalendarView): void {
    this.calendar.currentView = this.calendar.currentView === view ? 'month' : view;
  }
}
