import { ChatMessage } from '@client/core/records/chat-records';

/** The newest rows are drawn at once, the others when they are about to be seen. */
export const EAGER_ROWS = 20;

export interface MessageListRow {
  readonly message: ChatMessage;
  readonly estimatedHeight: number;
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
  previous: ReadonlyMap<string, MessageListRow>,
): MessageListRow[] {
  return messages.map((message, index) => {
    const eager = index >= messages.length - EAGER_ROWS;
    const estimatedHeight = heightOf(message);
    const held = previous.get(message.id);
    return held?.message === message && held.eager === eager && held.estimatedHeight === estimatedHeight
      ? held
      : { message, eager, estimatedHeight };
  });
}

export function dayGroups(rows: readonly MessageListRow[]): MessageDayGroup[] {
  const groups: { trackBy: string; date: Date; showDivider: boolean; rows: MessageListRow[] }[] = [];
  for (const row of rows) {
    const { createdDateTime, vm } = row.message;
    const current = groups.at(-1);
    if (current && !vm?.isNewDate) {
      current.rows.push(row);
    } else {
      const date = new Date(createdDateTime);
      groups.push({
        trackBy: date.toDateString(),
        date,
        showDivider: Boolean(vm?.isNewDate),
        rows: [row],
      });
    }
  }
  return groups;
}
