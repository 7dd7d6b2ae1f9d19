import { ChatMessage } from '@client/core/records/chat-records';

export interface MessageListRow {
  readonly message: ChatMessage;
  readonly estimatedHeight: number;
  /** One of the newest, which fill the view and are drawn at once. The others follow when they come near it. */
  readonly eager: boolean;
}

export interface MessageDayGroup {
  readonly trackBy: string;
  readonly date: Date;
  readonly showDivider: boolean;
  readonly rows: readonly MessageListRow[];
}

/** Rows keep their record while nothing about them changes, so that only news is drawn. */
export function messageRows(
  messages: readonly ChatMessage[],
  heightOf: (message: ChatMessage) => number,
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
    const date = new Date(createdDateTime);
    const trackBy = date.toDateString();
    const group = held.get(trackBy);
    return group?.rows.length === dayRows.length && dayRows.every((row, index) => row === group.rows[index])
      ? group
      : { trackBy, date, showDivider: Boolean(vm?.isNewDate), rows: dayRows };
  });
}

/** How many days lie before the newest ones, which together have so many rows. */
export function daysBefore(days: readonly MessageDayGroup[], rowCount: number): number {
  let [index, count] = [days.length, 0];
  while (index > 0 && count < rowCount) {
    count += days[--index]?.rows.length ?? 0;
  }
  return index;
}
