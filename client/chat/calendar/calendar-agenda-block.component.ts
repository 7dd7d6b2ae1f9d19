/*
 * Derives what the agenda's template shows from one block: a header, a row for each listed event
 * and a closing entry for the rest. The block's date is parsed once, and both header and closing
 * entry depend on it: without a readable date they are undefined, while the rows remain.
 * agendaHeight reserves room by the same conditions, so the two have to change together.
 */
import { Component, computed, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { TodayClock } from '@client/core/dates/today-clock';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';

import { CalendarAgendaBlock } from './calendar-blocks';
import { NO_TITLE, formatAgendaHeader, getProviderDayViewUrl, getRsvpVM } from './calendar-texts';
import { formatTimeRange, parseLocalDate } from './calendar-times';

/** The events of a day, as a calendar app lists them in the morning. */
@Component({
  selector: 'halvio-calendar-agenda-block',
  imports: [MatTooltip, TooltipIfClippedDirective],
  templateUrl: './calendar-agenda-block.component.html',
  styleUrls: ['./calendar-block.scss', './calendar-agenda-block.component.scss'],
})
export class CalendarAgendaBlockComponent {
  readonly block = input.required<CalendarAgendaBlock>();

  private readonly today = inject(TodayClock).today;
  private readonly date = computed(() => parseLocalDate(this.block().date));

  protected readonly header = computed(() => {
    // Events that aren't listed count too: 5 listed and a moreCount of 2 give "7 events".
    const [date, { events, moreCount }] = [this.date(), this.block()];
    return date && formatAgendaHeader(date, events.length + moreCount, this.today());
  });
  protected readonly rows = computed(() =>
    this.block().events.map((event) => ({
      time: formatTimeRange(event),
      title: event.title ?? NO_TITLE,
      url: event.url,
      rsvp: getRsvpVM(event.rsvp),
    })),
  );
  /**
   * The url is undefined for providers without a known day page, so the text can come without a
   * link.
   */
  protected readonly more = computed(() => {
    const [date, { moreCount, provider }] = [this.date(), this.block()];
    return date && moreCount > 0
      ? { text: `+${moreCount} more`, url: getProviderDayViewUrl(provider, date) }
      : undefined;
  });
}
