import { DateUtils } from './date-utils';

export interface HistoryBucket {
  readonly key: string;
  readonly label: string;
}

/** The heading under which a past time stands in a history, from "Today" back to single months. */
export function historyBucket(date: Date, now = new Date()): HistoryBucket {
  // Where the clocks change at midnight, a day can begin at one o'clock.
  const daysAgo = (days: number) => DateUtils.startOfDay(DateUtils.addDays(now, -days));
  const weekday = now.getDay();
  const starts: readonly (readonly [start: Date, key: string, label: string])[] = [
    [daysAgo(0), 'Today', 'Today'],
    [daysAgo(1), 'Yesterday', 'Yesterday'],
    [daysAgo(weekday), 'ThisWeek', 'This week'],
    [daysAgo(weekday + 7), 'LastWeek', 'Last week'],
    [new Date(now.getFullYear(), now.getMonth()), 'ThisMonth', 'This month'],
    [new Date(now.getFullYear(), now.getMonth() - 1), 'LastMonth', 'Last month'],
  ];
  const found = starts.find(([start]) => date >= start);
  if (found) {
    return { key: found[1], label: found[2] };
  }
  const month = date.toLocaleDateString('en-US', { month: 'long' });
  const year = date.getFullYear();
  return {
    key: `${year}-${date.getMonth() + 1}`,
    label: year === now.getFullYear() ? month : `${month} ${year}`,
  };
}

/** Groups items under their headings. Both keep the order in which they come. */
export function groupByHistoryBucket<T>(
  items: readonly T[],
  dateOf: (item: T) => Date,
  now = new Date(),
): (HistoryBucket & { readonly items: readonly T[] })[] {
  const groups = new Map<string, HistoryBucket & { readonly items: T[] }>();
  for (const item of items) {
    const bucket = historyBucket(dateOf(item), now);
    const group = groups.get(bucket.key) ?? { ...bucket, items: [] };
    group.items.push(item);
    groups.set(bucket.key, group);
  }
  return [...groups.values()];
}
