const DAY = 86_400_000;

/** Local date arithmetic, so that a change to summer time moves nothing. */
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

/** The demo's last messages are from before this hour; until then its last day is the one before today. */
const LAST_HOUR = 11;

/** The days on which the demo's people talked, counted back from the last one, which has the number 0. */
export class Calendar {
  /** From the last one back, as far as somebody has asked. */
  private readonly days: Date[];

  constructor(private readonly now = new Date()) {
    this.days = [isWorkingDay(now) && now.getHours() >= LAST_HOUR ? shifted(now, 0) : dayBefore(now)];
  }

  /** A clock time, as in `09:30`, on the working day that lies so many before the last one. */
  timeOf(daysBack: number, clock: string, seconds = 0): Date {
    while (this.days.length <= daysBack) {
      this.days.push(dayBefore(this.days.at(-1) ?? this.now));
    }
    const day = this.days[daysBack] ?? this.now;
    const [hours = 0, minutes = 0] = clock.split(':').map(Number);
    return new Date(day.getFullYear(), day.getMonth(), day.getDate(), hours, minutes, seconds);
  }

  /** "the 24th": the release is on a Thursday at least a week away. */
  get release(): string {
    const soonest = new Date(this.now.getTime() + 7 * DAY);
    const date = shifted(soonest, (4 - soonest.getDay() + 7) % 7).getDate();
    const isTeen = date > 10 && date < 14;
    return `the ${date}${(!isTeen && { 1: 'st', 2: 'nd', 3: 'rd' }[date % 10]) || 'th'}`;
  }
}
