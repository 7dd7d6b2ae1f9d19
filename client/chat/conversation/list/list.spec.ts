import { ChatMessage } from '@client/core/records/chat-records';

import { MessageListRow, dayGroups, messageRows } from './message-rows';
import { readingPosition } from './reading-position';

const messages = (count: number, firstUnread = -1) =>
  Array.from({ length: count }, (_, index) => ({
    id: `${index}`,
    chatId: 'c',
    body: [],
    createdDateTime: new Date(Date.UTC(2026, 0, 1, 12, index)).toISOString(),
    vm: { isFirstUnread: index === firstUnread, isNewDate: index % 10 === 0 },
  })) as ChatMessage[];

const rowsOf = (list: readonly ChatMessage[], held = new Map<string, MessageListRow>()) =>
  messageRows(list, () => 40, held);

it('draws the newest 20 rows at once and keeps the records of rows that did not change', () => {
  const list = messages(25);
  const rows = rowsOf(list);
  expect(rows.filter(({ eager }) => !eager)).toHaveLength(5);
  const held = new Map(rows.map((row) => [row.message.id, row]));
  const again = rowsOf(list.with(24, { ...(list[24] as ChatMessage), editedDateTime: 'now' }), held);
  expect(again.filter((row, index) => row !== rows[index])).toHaveLength(1);
  expect(dayGroups(rows).map((group) => group.rows.length)).toEqual([10, 10, 5]);
});

describe('what has been read', () => {
  const position = (visible: string[], overrides = {}) =>
    readingPosition({
      rows: rowsOf(messages(10, 4)),
      visible: new Set(visible),
      seen: new Set(visible),
      windowIsActive: true,
      loadedAllMessages: true,
      ...overrides,
    });

  it('moves only when nothing unread is left above, in an active window', () => {
    const readUntil = messages(10)[5]?.createdDateTime;
    expect(position(['3', '4', '5'])).toEqual({ above: 0, below: 4, readUntil });
    expect(position(['7', '8', '9'])).toEqual({ above: 3, below: 0 });
    expect(position(['3', '4', '5'], { windowIsActive: false })).toEqual({ above: 0, below: 4 });
  });

  it('is unknown while older unread messages are not loaded, and nothing before rows are seen', () => {
    const rows = rowsOf(messages(10, 0));
    expect(position(['5'], { rows, loadedAllMessages: false })?.above).toBe('unknown');
    expect(position([])).toBeUndefined();
    expect(position(['5'], { rows: rowsOf(messages(10)) })).toEqual({ above: 0, below: 0 });
  });
});
