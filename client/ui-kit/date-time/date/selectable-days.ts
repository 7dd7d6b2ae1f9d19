import { DateUtils } from '@client/core/dates/date-utils';

/** Names the days that can not be chosen; today always can. */
export type DateFilterType = 'none' | 'future' | 'past';

/** Whether a day can be chosen. Days of the calendar are compared, since some have 23 or 25 hours. */
export function isSelectable(date: Date | null, filter: DateFilterType, now = new Date()): boolean {
  if (!date) {
    return false;
  }
  const day = DateUtils.startOfDay(date);
  const today = DateUtils.startOfDay(now);
  return !(filter === 'future' && day > today) && !(filter === 'past' && day < today);
}
