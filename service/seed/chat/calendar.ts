const DAY = 86_400_000;
const MINUTE = 60_000;
const QUARTER = 15 * MINUTE;

/** Adds days by the calendar, so that daylight saving time doesn't shift the hour. */
const shifted = (date: Date, days: number) =>
  new Date(date.getFullYear(), date.getMonth(), date.getDate() + days);
const isWorkingDay = (date: Date) => date.getDay() !== 0 && date.getDay() !== 6;

function dayBefore(date: Date): Date {
  let day = shifted(date, -1);
  while (!isWorkingDay(day)) {
    day = shifted(day, -1);
  }
  return day;
}

/**
 * All of the demo's last messages were written before this hour. Earlier in the day, the demo ends with the
 * day before.
 */
const LAST_HOUR = 11;

/** The working days on which the demo's people have talked, counted back from the last one, which is 0. */
export class Calendar {
  /** The days that were needed so far, starting with the last one. */
  private readonly days: Date[];

  constructor(private readonly now = new Date()) {
    this.days = [isWorkingDay(now) && now.getHours() >= LAST_HOUR ? shifted(now, 0) : dayBefore(now)];
  }

  /** A time such as `09:30` on the working day that lies this many days before the last one. */
  timeOf(daysBack: number, clock: string, seconds = 0): Date {
    while (this.days.length <= daysBack) {
      this.days.push(dayBefore(this.days.at(-1) ?? this.now));
    }
    const day = this.days[daysBack] ?? this.now;
    const [hours = 0, minutes = 0] = clock.split(':').map(Number);
    return new Date(day.getFullYear(), day.getMonth(), day.getDate(), hours, minutes, seconds);
  }

  /**
   * Replaces `{in 45}` in the texts of a card by the time 45 minutes after the start of the service, on a quarter of an
   * hour, and `{day 1}` by the date of the next day.
   */
  withTimes(card: object): object {
    const start = Math.ceil(this.now.getTime() / QUARTER) * QUARTER;
    const timeIn = (minutes: string) => new Date(start + Number(minutes) * MINUTE).toISOString();
    const dateIn = (days: string) => {
      const date = shifted(this.now, Number(days));
      return [date.getFullYear(), date.getMonth() + 1, date.getDate()]
        .map((part) => String(part).padStart(2, '0'))
        .join('-');
    };
    return JSON.parse(JSON.stringify(card), (_, value: unknown) =>
      typeof value === 'string'
        ? value
            .replace(/\{in (-?\d+)\}/g, (_match, minutes: string) => timeIn(minutes))
            .replace(/\{day (-?\d+)\}/g, (_match, days: string) => dateIn(days))
        : value,
    ) as object;
  }

  /** The day of the release in the demo's messages, as in "the 24th": a Thursday at least a week away. */
  get release(): string {
    const soonest = new Date(this.now.getTime() + 7 * DAY);
    const date = shifted(soonest, (4 - soonest.getDay() + 7) % 7).getDate();
    const isTeen = date > 10 && date < 14;
    return `the ${date}${(!isTeen && { 1: 'st', 2: 'nd', 3: 'rd' }[date % 10]) || 'th'}`;
  }
}
