/*
 * Puts calendar data into words: headers, summaries of changes, guest lines, answers to
 * invitations and links to a day. The current time and day come in as arguments, so a caller
 * decides when a text is renewed. Comparisons and phases rest on getEventBounds, and an event
 * without bounds is treated as over. The height estimate uses the same changes and guest line as
 * the card, so a new limit or wording here affects both.
 */
import { daysBetween } from '@client/core/dates/date-utils';
import { StringUtils } from '@client/core/utils/string-utils';

import { CalendarEvent, CalendarEventBlock, CalendarEventKind, CalendarGuest } from './calendar-blocks';
import {
  formatClockTimeInSentence,
  formatDurationUntil,
  formatLongDate,
  formatRelativeDayLabel,
  getEventBounds,
} from './calendar-times';

const MAX_GUESTS_SHOWN = 3;
const SEPARATOR = ' · ';
export const NO_TITLE = '(No title)';

export type EventChange = 'title' | 'time' | 'location';
export type EventPhase = 'Upcoming' | 'InProgress' | 'Ended';

export function hasTimeChanged(event: CalendarEvent, previous: CalendarEvent): boolean {
  const [now, before] = [getEventBounds(event), getEventBounds(previous)];
  // With no former time there is nothing to compare, so a time that was merely added isn't a
  // change. A time that got lost is one.
  if (!before) {
    return false;
  }
  // The moments are compared as numbers, since two Date objects differ under !== even when they
  // hold the same time.
  return (
    !now ||
    event.isAllDay !== previous.isAllDay ||
    now.start.getTime() !== before.start.getTime() ||
    now.end.getTime() !== before.end.getTime()
  );
}

/** Whether a change has to name the day, since the times alone wouldn't say what has changed. */
export function needsDayForChange(event: CalendarEvent, previous: CalendarEvent): boolean {
  const [now, before] = [getEventBounds(event), getEventBounds(previous)];
  // Only the starts are compared, so an event that just ends on a later day doesn't bring in the
  // day. A switch between all-day and timed does.
  return (
    event.isAllDay !== previous.isAllDay ||
    (now !== undefined && before !== undefined && daysBetween(before.start, now.start) !== 0)
  );
}

export function getEventChanges({ kind, event, previous }: CalendarEventBlock): readonly EventChange[] {
  // A previous event on any other kind is ignored.
  if (kind !== 'Updated' || !previous) {
    return [];
  }
  const isChanged: Record<EventChange, boolean> = {
    title: event.title !== previous.title,
    time: hasTimeChanged(event, previous),
    location: event.location !== previous.location,
  };
  // This tuple sets the order in which the summary names the changes.
  return (['title', 'time', 'location'] as const).filter((change) => isChanged[change]);
}

/** "Title, time and location changed". */
export function formatChangeSummary(changes: readonly EventChange[]): string {
  // The pattern is tied to the end, so only the last comma goes: "title, time, location" becomes
  // "title, time and location". A single change stays as it is, and no changes give an empty
  // string, which formatKindHeader drops.
  const list = changes.join(', ').replace(/, (\w+)$/, ' and $1');
  return list && `${StringUtils.camelToPascal(list)} changed`;
}

export function formatKindHeader(
  kind: CalendarEventKind,
  changes: readonly EventChange[],
  affectedCount = 0,
): string {
  const names: Partial<Record<CalendarEventKind, string>> = {
    Invited: "You've been invited",
    Updated: 'Event updated',
    Canceled: 'Event canceled',
  };
  // An update of the time that concerns 4 events reads "Event updated · Time changed · 4 events in
  // the next 30 days". A count of 0 or 1 isn't mentioned.
  return [
    names[kind],
    kind === 'Updated' && formatChangeSummary(changes),
    affectedCount > 1 && `${affectedCount} events in the next 30 days`,
  ]
    .filter(Boolean)
    .join(SEPARATOR);
}

/** Without a known time the event counts as over. */
export function getEventPhase(event: CalendarEvent, now: Date): EventPhase {
  const bounds = getEventBounds(event);
  // The end is exclusive: an event from 10:00 to 11:00 is in progress at 10:00 and over at 11:00.
  if (!bounds || now >= bounds.end) {
    return 'Ended';
  }
  return now < bounds.start ? 'Upcoming' : 'InProgress';
}

/** What a reminder says of the time: "45m until this event". */
export function formatEventHeader(event: CalendarEvent, now: Date, today: Date): string {
  const bounds = getEventBounds(event);
  // eventHeight reserves no header for a reminder without bounds, which fits this empty text.
  if (!bounds) {
    return '';
  }
  const { start, end } = bounds;
  const phase = getEventPhase(event, now);
  if (event.isAllDay) {
    const texts: Record<EventPhase, string> = {
      Upcoming: `Starts ${formatRelativeDayLabel(start, today).toLowerCase()}`,
      InProgress: 'All day today',
      Ended: 'Ended',
    };
    return texts[phase];
  }
  const ending = formatClockTimeInSentence(end, today);
  // All three texts are built before one is picked, so formatDurationUntil is also called with a
  // start that has passed.
  const texts: Record<EventPhase, string> = {
    Upcoming: `${formatDurationUntil(start, now)} until this event`,
    InProgress: `Started ${formatClockTimeInSentence(start, today)}${SEPARATOR}ends ${ending}`,
    Ended: `Ended ${ending}`,
  };
  return texts[phase];
}

export const formatAgendaHeader = (date: Date, count: number, today: Date) => ({
  dayLabel: formatRelativeDayLabel(date, today),
  rest: `${StringUtils.count(count, 'event')}${SEPARATOR}${formatLongDate(date)}`,
});

export interface GuestsLine {
  readonly guests: readonly { readonly label: string; readonly link: string | undefined }[];
  readonly moreCount: number;
}

export function buildGuestsLine(
  guests: readonly CalendarGuest[],
  guestCount = guests.length,
  max = MAX_GUESTS_SHOWN,
): GuestsLine | undefined {
  // Guests with neither name nor email can't be shown, but they still count in moreCount.
  const named = guests.filter(({ name, email }) => name ?? email);
  // Encoding keeps characters such as "?" and "&" in an address from being read as parts of the
  // link; only the "@" is put back. A guest without an email gets no link.
  const shown = named.slice(0, max).map(({ name, email, isOrganizer }) => ({
    label: `${name ?? email}${isOrganizer ? ' (organizer)' : ''}`,
    link: email && `mailto:${encodeURIComponent(email).replaceAll('%40', '@')}`,
  }));
  // Of 5 guests and a guestCount of 8, three are shown and 5 remain. Taking the larger count keeps
  // a reported number below the list's length from making this negative.
  return shown.length
    ? { guests: shown, moreCount: Math.max(guestCount, guests.length) - shown.length }
    : undefined;
}

export const guestsLineToText = ({ guests, moreCount }: GuestsLine) =>
  `Guests: ${guests.map(({ label }) => label).join(', ')}${moreCount > 0 ? ` & ${moreCount} more` : ''}`;

/** How the person has answered an invitation. */
export function getRsvpVM(rsvp: string | undefined) {
  switch (rsvp) {
    case 'accepted':
      return { label: 'Going', tone: 'success', action: 'Change' };
    case 'tentative':
      return { label: 'Maybe', tone: 'warning', action: 'Change' };
    case 'declined':
      return { label: 'Not going', tone: 'muted', action: 'Change' };
    case 'needsAction':
      return { label: 'Not responded', tone: 'muted', action: 'Respond' };
    // A missing or unknown answer gives no label at all.
    default:
      return undefined;
  }
}

/** The day in the web page of its calendar, for those that have such an address. */
export function getProviderDayViewUrl(provider: string | undefined, date: Date): string | undefined {
  // Months count from 0, hence the 1 added: 5 January 2026 becomes "2026/1/5", without leading
  // zeros.
  const day = [date.getFullYear(), date.getMonth() + 1, date.getDate()].join('/');
  return provider === 'googleCalendar' ? `https://calendar.google.com/calendar/r/day/${day}` : undefined;
}
