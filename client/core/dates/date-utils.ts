export interface TimeOfDay {
  readonly hours: number;
  readonly minutes: number;
  readonly seconds?: number;
}

const DAY_MS = 86_400_000;

/**
 * Creating a format is slow, and lists show many dates. It works in UTC, so that it stays right when the
 * person changes time zones.
 */
export function inEnglish(options: Intl.DateTimeFormatOptions): (date: Date) => string {
  const format = new Intl.DateTimeFormat('en-US', { ...options, timeZone: 'UTC' });
  return (date) => format.format(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()));
}
const weekdayOf = inEnglish({ weekday: 'long' });
const monthOf = inEnglish({ month: 'long' });
const longDateOf = inEnglish({ dateStyle: 'long' });

/** Days, times and their texts, in the person's own time zone. */
export class DateUtils {
  static readonly MinPlausibleTimestampMs = 0;
  /** The end of the year 9999. */
  static readonly MaxPlausibleTimestampMs = 253_402_300_799_999;

  static isoToMs(value: string): number {
    return new Date(value).getTime();
  }

  /** Milliseconds since the epoch; nothing if the text is no date, or one outside the years 1970 to 9999. */
  static toPlausibleMs(value: string): number | undefined {
    const ms = this.isoToMs(value);
    return ms >= this.MinPlausibleTimestampMs && ms <= this.MaxPlausibleTimestampMs ? ms : undefined;
  }

  static getDateXDaysAgo(days: number): Date {
    return this.addDays(new Date(), -days);
  }

  static isAfterDate(a: Date, b: Date): boolean {
    return a > b;
  }

  static startOfDay(date: Date): Date {
    return new Date(date.getFullYear(), date.getMonth(), date.getDate());
  }

  /** Days of the calendar: the time of day stays, also where the clocks change. */
  static addDays(date: Date, days: number): Date {
    const moved = new Date(date);
    moved.setDate(moved.getDate() + days);
    return moved;
  }

  static getTime(date: Date): Required<TimeOfDay> {
    return { hours: date.getHours(), minutes: date.getMinutes(), seconds: date.getSeconds() };
  }

  static combineDateAndTime(date: Date, { hours, minutes, seconds = 0 }: TimeOfDay): Date {
    const combined = new Date(date);
    combined.setHours(hours, minutes, seconds);
    return combined;
  }

  /** "12:05 AM". */
  static formatTime({ hours, minutes }: TimeOfDay): string {
    return `${hours % 12 || 12}:${String(minutes).padStart(2, '0')} ${hours < 12 ? 'AM' : 'PM'}`;
  }

  /** "09:05 AM" today, "3/7/2025 09:05 AM" on any other day. */
  static getRelativeFutureDate(value: Date | string, now = new Date()): string {
    const date = new Date(value);
    const time = this.formatTime(this.getTime(date)).padStart(8, '0');
    return daysBetween(now, date) === 0 ? time : `${date.toLocaleDateString('en-US')} ${time}`;
  }

  /** "Today 9:05AM", "Mon 9:05AM", "3/7/2025 9:05AM". */
  static formatRelativeDueDate(due: Date, now = new Date(), includeTime = true): string {
    const suffix = includeTime ? ` ${this.formatTime(this.getTime(due)).replace(' ', '')}` : '';
    const days = daysBetween(now, due);
    const names: Readonly<Record<number, string>> = { [-1]: 'Yesterday', 0: 'Today', 1: 'Tomorrow' };
    const day =
      names[days] ??
      (days > 0 && days <= 6
        ? due.toLocaleDateString('en-US', { weekday: 'short' })
        : due.toLocaleDateString('en-US'));
    return day + suffix;
  }

  static getOrdinalSuffix(day: number): string {
    const isTeen = day % 100 >= 11 && day % 100 <= 13;
    return (!isTeen && ['th', 'st', 'nd', 'rd'][day % 10]) || 'th';
  }

  /** "Today", "Monday, March 3rd", and with the year where it is another one. */
  static formatMessageDividerDate(date: Date, now = new Date()): string {
    const days = daysBetween(now, date);
    if (days === 0 || days === -1) {
      return days ? 'Yesterday' : 'Today';
    }
    if (date.getFullYear() !== now.getFullYear()) {
      return longDateOf(date);
    }
    return `${weekdayOf(date)}, ${monthOf(date)} ${date.getDate()}${this.getOrdinalSuffix(date.getDate())}`;
  }
}

/** Counts days of the calendar, some of which have 23 or 25 hours. */
export function daysBetween(from: Date, to: Date): number {
  const [start, end] = [DateUtils.startOfDay(from), DateUtils.startOfDay(to)];
  return Math.round((end.getTime() - start.getTime()) / DAY_MS);
}
