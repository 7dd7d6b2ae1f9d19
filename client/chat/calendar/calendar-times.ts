import { DateUtils, daysBetween, inEnglish } from '@client/core/dates/date-utils';

import { CalendarEvent } from './calendar-blocks';

const NOON = 12;
const MINUTE_MS = 60_000;

export const shortWeekday = inEnglish({ weekday: 'short' });
const longWeekday = inEnglish({ weekday: 'long' });
const shortDate = inEnglish({ month: 'short', day: 'numeric' });
const longMonth = inEnglish({ month: 'long' });

export interface EventBounds {
  readonly start: Date;
  readonly end: Date;
}

/** Midnight of a day such as "2026-01-05"; nothing if there is no such day. */
export function parseLocalDate(text: string | undefined): Date | undefined {
  const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)$/.exec(text ?? '') ?? [];
  const date = new Date(Number(year), Number(month) - 1, Number(day));
  // A day or month that doesn't exist would become a later one.
  return date.getMonth() === Number(month) - 1 && date.getDate() === Number(day) ? date : undefined;
}

export function parseInstant(text: string | undefined): Date | undefined {
  const date = new Date(text ?? NaN);
  return Number.isNaN(date.getTime()) ? undefined : date;
}

/** When the event begins and ends. Without an end, an event of whole days takes one day. */
export function getEventBounds({
  isAllDay,
  ...event
}: Pick<CalendarEvent, 'isAllDay' | 'start' | 'end' | 'startDate' | 'endDate'>): EventBounds | undefined {
  const start = isAllDay ? parseLocalDate(event.startDate) : parseInstant(event.start);
  const end = isAllDay
    ? (parseLocalDate(event.endDate) ?? (start && DateUtils.addDays(start, 1)))
    : parseInstant(event.end);
  return start && end && { start, end };
}

/** "9:05 AM", or "9:05". */
export function formatClockTime(date: Date, hasMeridiem: boolean): string {
  const time = DateUtils.formatTime(DateUtils.getTime(date));
  return hasMeridiem ? time : time.slice(0, -3);
}

/** "Tomorrow", "Wed", "Jan 5" or "Jan 5, 2027". Today has no name unless the text needs one. */
export function formatDayPrefix(date: Date, today: Date, forceToday = false): string {
  const days = daysBetween(today, date);
  if (days >= -1 && days <= 1) {
    return ['Yesterday', forceToday ? 'Today' : '', 'Tomorrow'][days + 1] ?? '';
  }
  if (days > 1 && days <= 6) {
    return shortWeekday(date);
  }
  const isThisYear = date.getFullYear() === today.getFullYear();
  return isThisYear ? shortDate(date) : `${shortDate(date)}, ${date.getFullYear()}`;
}

const joined = (...texts: readonly string[]) => texts.filter(Boolean).join(' ');

export const formatClockTimeOnDay = (date: Date, today: Date, hasMeridiem: boolean, forceToday = false) =>
  joined(formatDayPrefix(date, today, forceToday), formatClockTime(date, hasMeridiem));

/** "tomorrow 9:05 AM". */
export const formatClockTimeInSentence = (date: Date, today: Date) =>
  formatClockTimeOnDay(date, today, true).replace(/^(Tomorrow|Yesterday)/, (day) => day.toLowerCase());

/** "9:00–10:30", "11:00 AM–1:00 PM", "Tomorrow 9:00–10:30". Without `today` it names days only if it spans two. */
export function formatTimeRange(event: CalendarEvent, today?: Date, forceToday = false): string {
  if (event.isAllDay) {
    return formatAllDayRange(event, today, forceToday);
  }
  const [start, end] = [parseInstant(event.start), parseInstant(event.end)];
  const timeOf = (date: Date) =>
    today ? formatClockTimeOnDay(date, today, true, forceToday) : formatClockTime(date, true);
  if (!start || !end) {
    const known = start ?? end;
    return known ? timeOf(known) : '';
  }
  if (daysBetween(start, end) !== 0) {
    const dayAndTime = (date: Date) => (today ? timeOf(date) : `${shortWeekday(date)} ${timeOf(date)}`);
    return `${dayAndTime(start)}–${dayAndTime(end)}`;
  }
  const hasMeridiem = start.getHours() < NOON !== end.getHours() < NOON;
  const range = `${formatClockTime(start, hasMeridiem)}–${formatClockTime(end, hasMeridiem)}`;
  return joined(today ? formatDayPrefix(start, today, forceToday) : '', range);
}

/** "All day", "Tomorrow all day", "Mon–Tue all day". */
export function formatAllDayRange(event: CalendarEvent, today?: Date, forceToday = false): string {
  const bounds = getEventBounds(event);
  if (!today || !bounds) {
    return 'All day';
  }
  const { start, end } = bounds;
  const last = DateUtils.addDays(end, -1);
  if (last <= start) {
    const day = formatDayPrefix(start, today, forceToday);
    return day ? `${day} all day` : 'All day';
  }
  return `${formatDayPrefix(start, today, true)}–${formatDayPrefix(last, today, true)} all day`;
}

/** "45m", "2h", "1h 5m". A minute that has begun counts. */
export function formatDurationUntil(start: Date, now: Date): string {
  const all = Math.max(1, Math.ceil((start.getTime() - now.getTime()) / MINUTE_MS));
  const [hours, minutes] = [Math.floor(all / 60), all % 60];
  return joined(hours ? `${hours}h` : '', minutes ? `${minutes}m` : '');
}

/** "Today", "Monday". */
export function formatRelativeDayLabel(date: Date, today: Date): string {
  const isNear = Math.abs(daysBetween(today, date)) <= 1;
  return isNear ? formatDayPrefix(date, today, true) : longWeekday(date);
}

/** "Monday 5 January". */
export const formatLongDate = (date: Date) => `${longWeekday(date)} ${date.getDate()} ${longMonth(date)}`;
