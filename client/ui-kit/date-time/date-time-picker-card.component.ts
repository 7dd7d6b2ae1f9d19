import { FocusTrapFactory } from '@angular/cdk/a11y';
import { CdkMenu } from '@angular/cdk/menu';
import {
  Component,
  DestroyRef,
  ElementRef,
  OnInit,
  afterNextRender,
  computed,
  inject,
  input,
  model,
  output,
} from '@angular/core';

import { TimeOfDay } from '@client/core/dates/date-utils';

import { Calendar_Fill } from '../icons/generated/Calendar_Fill';
import { Time_Fill } from '../icons/generated/Time_Fill';
import { IconComponent } from '../icons/icon.component';
import { CollapseComponent } from '../motion/collapse.component';
import { CalendarComponent } from './date/calendar.component';
import { DateFilterType } from './date/selectable-days';
import { TimeInputComponent } from './time/time-input.component';

/** A date and, if wanted, a time, each behind a switch; made for menus. */
@Component({
  selector: 'vyn-date-time-picker-card',
  imports: [CalendarComponent, CollapseComponent, IconComponent, TimeInputComponent],
  templateUrl: './date-time-picker-card.component.html',
  styleUrl: './date-time-picker-card.component.scss',
  host: {
    '[class.standalone]': '!isInMenu',
    '(focusout)': 'keepMenuOpen($event)',
    '(keydown)': 'keepFromMenu($event)',
  },
})
export class DateTimePickerCardComponent implements OnInit {
  readonly date = model<Date | null>(null);
  readonly time = model<TimeOfDay | null>(null);
  readonly dateEnabled = model(true);
  readonly timeEnabled = model(false);
  readonly filterType = input<DateFilterType>('none');
  readonly dateLabel = input('Date');
  readonly timeLabel = input('Time');
  /** Tells a menu around the card to place itself anew. */
  readonly sizeChanged = output();

  protected readonly icons = { Calendar_Fill, Time_Fill };
  private readonly menu = inject(CdkMenu, { optional: true });
  protected readonly isInMenu = !!this.menu;
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly startAt = computed(() => this.date() ?? new Date());

  constructor() {
    const observer = new ResizeObserver(() => this.sizeChanged.emit());
    observer.observe(this.host);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
    if (this.menu) {
      this.keepFocus(this.menu.nativeElement);
    }
  }

  ngOnInit(): void {
    if (this.date() || this.time()) {
      this.dateEnabled.set(true);
    }
    if (this.time()) {
      this.timeEnabled.set(true);
    }
  }

  protected enableDate(isEnabled: boolean): void {
    this.dateEnabled.set(isEnabled);
    if (isEnabled) {
      this.date.update((date) => date ?? new Date());
    } else {
      this.date.set(null);
      this.enableTime(false);
    }
  }

  /** Without a time there is no value yet, but the fields stay open until one is entered. */
  protected enableTime(isEnabled: boolean): void {
    this.timeEnabled.set(isEnabled);
    if (!isEnabled) {
      this.time.set(null);
    }
  }

  /** Keeps the focus inside the card. Material's menu moves it only among menu items. */
  private keepFocus(menu: HTMLElement): void {
    const traps = inject(FocusTrapFactory);
    const owner = inject(DestroyRef);
    afterNextRender(() => {
      const trap = traps.create(this.host);
      owner.onDestroy(() => trap.destroy());
      if (!menu.contains(document.activeElement)) {
        const day = this.host.querySelector<HTMLElement>('.mat-calendar-body-active');
        (day ?? this.host.querySelector('input'))?.focus();
      }
    });
  }

  /** A menu closes when it loses the focus, even if nothing else gets it: such events are kept from it. */
  protected keepMenuOpen(event: FocusEvent): void {
    if (this.isInMenu && !event.relatedTarget) {
      event.stopPropagation();
    }
  }

  /** Keeps arrow keys in the calendar from moving the menu's focus. */
  protected keepFromMenu(event: KeyboardEvent): void {
    if (this.isInMenu && event.key !== 'Escape') {
      event.stopPropagation();
    }
  }
}
