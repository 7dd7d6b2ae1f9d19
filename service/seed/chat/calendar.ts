const DAY = 86_400_000;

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

  /** The day of the release in the demo's messages, as in "the 24th": a Thursday at least a week away. */
  get release(): string {
    const soonest = new Date(this.now.getTime() + 7 * DAY);
    const date = shifted(soonest, (4 - soonest.getDay() + 7) % 7).getDate();
    const isTeen = date > 10 && date < 14;
    return `the ${date}${(!isTeen && { 1: 'st', 2: 'nd', 3: 'rd' }[date % 10]) || 'th'}`;
  }
}
