import { DateUtils } from '@client/core/dates/date-utils';
import { isSameList } from '@client/core/utils/is-same-list';

import { ShownMessage } from '../../../store/shown-records';

export interface MessageListRow {
  readonly message: ShownMessage;
  readonly estimatedHeight: number;
  /**
   * Whether the row is one of the newest, which fill the view and are drawn at once. The others follow when they come
   * near it.
   */
  readonly eager: boolean;
}

export interface MessageDayGroup {
  readonly trackBy: string;
  readonly date: Date;
  readonly showDivider: boolean;
  readonly rows: readonly MessageListRow[];
  readonly estimatedHeight: number;
}

export interface MessageMonthGroup {
  readonly trackBy: string;
  readonly days: readonly MessageDayGroup[];
  readonly estimatedHeight: number;
}

/** The height of the line with the date, and of the room around it. */
const DIVIDER = 41;

const heightOfAll = (parts: readonly { estimatedHeight: number }[]) =>
  parts.reduce((sum, { estimatedHeight }) => sum + estimatedHeight, 0);

/** Rows keep their record while nothing about them changes, so that only news is drawn. */
export function messageRows(
  messages: readonly ShownMessage[],
  heightOf: (message: ShownMessage) => number,
  viewHeight: number,
  before: readonly MessageListRow[],
): MessageListRow[] {
  const held = new Map(before.map((row) => [row.message, row]));
  let heightBelow = 0;
  const rows = messages.toReversed().map((message) => {
    const eager = heightBelow < viewHeight;
    const estimatedHeight = heightOf(message);
    heightBelow += estimatedHeight;
    const row = held.get(message);
    return row?.eager === eager && row.estimatedHeight === estimatedHeight
      ? row
      : { message, eager, estimatedHeight };
  });
  return rows.reverse();
}

/** Days keep their record too while all their rows do. */
export function dayGroups(
  rows: readonly MessageListRow[],
  before: readonly MessageDayGroup[],
): MessageDayGroup[] {
  const days: MessageListRow[][] = [];
  for (const row of rows) {
    const day = days.at(-1);
    if (day && !row.message.vm?.isNewDate) {
      day.push(row);
    } else {
      days.push([row]);
    }
  }
  const held = new Map(before.map((group) => [group.trackBy, group]));
  return days.map((dayRows) => {
    const { createdDateTime, vm } = (dayRows[0] as MessageListRow).message;
    const date = DateUtils.startOfDay(new Date(createdDateTime));
    const trackBy = date.toDateString();
    const group = held.get(trackBy);
    if (group && isSameList(dayRows, group.rows)) {
      return group;
    }
    const showDivider = Boolean(vm?.isNewDate);
    const estimatedHeight = heightOfAll(dayRows) + (showDivider ? DIVIDER : 0);
    return { trackBy, date, showDivider, rows: dayRows, estimatedHeight };
  });
}

/** Months as well. The browser leaves out whole months that nobody sees, instead of each of their days. */
export function monthGroups(
  days: readonly MessageDayGroup[],
  before: readonly MessageMonthGroup[],
): MessageMonthGroup[] {
  const held = new Map(before.map((group) => [group.trackBy, group]));
  return [...Map.groupBy(days, ({ date }) => `${date.getFullYear()}-${date.getMonth()}`)].map(
    ([trackBy, monthDays]) => {
      const group = held.get(trackBy);
      return group && isSameList(monthDays, group.days)
        ? group
        : { trackBy, days: monthDays, estimatedHeight: heightOfAll(monthDays) };
    },
  );
}

/** When the newest days begin that together have so many rows. */
export function startOfNewest(days: readonly MessageDayGroup[], rowCount: number): number {
  let count = 0;
  const first = days.findLast(({ rows }) => (count += rows.length) >= rowCount);
  return first?.date.getTime() ?? 0;
}
