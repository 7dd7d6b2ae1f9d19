import { DateRange } from './date-range';

/** A range in the form by which the service filters. */
export interface RangeTimes {
  readonly fromDateTime?: string;
  readonly toDateTime?: string;
}

/** The whole days of a range as times, from the first one's start to the last one's end. */
export function timesOf({ startDate, endDate }: DateRange = {}): RangeTimes {
  return {
    ...(startDate && { fromDateTime: atHour(startDate, 0, 0, 0, 0) }),
    ...(endDate && { toDateTime: atHour(endDate, 23, 59, 59, 999) }),
  };
}

export function rangeOf({ fromDateTime, toDateTime }: RangeTimes): DateRange | undefined {
  const dateOf = (time: string | undefined) => (time ? new Date(time) : undefined);
  return fromDateTime || toDateTime
    ? { startDate: dateOf(fromDateTime), endDate: dateOf(toDateTime) }
    : undefined;
}

function atHour(date: Date, ...time: [number, number, number, number]): string {
  const copy = new Date(date);
  copy.setHours(...time);
  return copy.toISOString();
}
