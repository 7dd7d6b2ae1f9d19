import { ChatMessage } from '@common/protocol/chat-records';

import { RowRange, readingPosition } from './reading/reading-position';
import { MessageListRow, dayGroups, messageRows, monthGroups, startOfNewest } from './rows/message-rows';
import { getMessageCacheId } from '../../screen-state/message-heights';

const messages = (count: number, firstUnread = -1) =>
  Array.from({ length: count }, (_, index) => ({
    id: `${index}`,
    chatId: 'c',
    body: [],
    createdDateTime: new Date(2026, 0, 1 + Math.floor(index / 10), 12, index).toISOString(),
    vm: { isFirstUnread: index === firstUnread, isNewDate: index % 10 === 0 },
  })) as ChatMessage[];

const VIEW_HEIGHT = 400;

const rowsOf = (list: readonly ChatMessage[], before: readonly MessageListRow[] = [], height = 40) =>
  messageRows(list, () => height, VIEW_HEIGHT, before);

it('draws the newest rows at once, as many as the view shows, and keeps the records of what did not change', () => {
  const list = messages(25);
  const rows = rowsOf(list);
  const days = dayGroups(rows, []);
  expect(rows.map(({ eager }) => eager).lastIndexOf(false)).toBe(14);
  expect(days.map((day) => day.rows.length)).toEqual([10, 10, 5]);

  const edited = rowsOf(list.with(24, { ...(list[24] as ChatMessage), editedDateTime: 'now' }), rows);
  expect(edited.filter((row, index) => row !== rows[index])).toHaveLength(1);
  expect(dayGroups(edited, days).map((day, index) => day === days[index])).toEqual([true, true, false]);
  // In a wider window every row may have another height.
  expect(rowsOf(list, rows, 20).filter((row) => rows.includes(row))).toEqual([]);
});

it('keeps the records of months to which an older page adds nothing', () => {
  const days = dayGroups(rowsOf(messages(400)), []);
  const months = monthGroups(days, []);
  expect(months.map((month) => month.days.length)).toEqual([31, 9]);

  const newer = monthGroups(days.slice(5), []);
  expect(monthGroups(days, newer).map((month, index) => month === newer[index])).toEqual([false, true]);
  expect(startOfNewest(days, 15)).toBe(days.at(-2)?.date.getTime());
  expect(startOfNewest(days, 401)).toBe(0);
});

it('measures a message anew when its pin comes or goes', () => {
  const [message] = messages(1) as [ChatMessage];
  const keyOf = (one: ChatMessage) => getMessageCacheId(one, 600, new Set());
  expect(keyOf({ ...message, pinnedByUserId: 'ann' })).not.toBe(keyOf(message));
  expect(keyOf({ ...message })).toBe(keyOf(message));
});

describe('what has been read', () => {
  const position = (visible: RowRange | undefined, overrides = {}) => {
    const list = messages(10, 4);
    return readingPosition({
      rows: rowsOf(list),
      firstUnread: 4,
      visible,
      seenUntil: list[visible?.[1] ?? -1]?.createdDateTime ?? '',
      isSeen: true,
      loadedAllMessages: true,
      ...overrides,
    });
  };

  it('moves only when nothing unread is left above, in an active window', () => {
    const readUntil = messages(10)[5]?.createdDateTime;
    expect(position([3, 5])).toEqual({ above: 0, below: 4, readUntil });
    expect(position([7, 9])).toEqual({ above: 3, below: 0 });
    expect(position([3, 5], { isSeen: false })).toEqual({ above: 0, below: 4 });
  });

  it('is unknown while older unread messages are not loaded, and nothing before rows are seen', () => {
    // Even at the first row: nobody has seen what comes before it.
    expect(position([0, 9], { firstUnread: 0, loadedAllMessages: false })).toEqual({
      above: 'unknown',
      below: 0,
    });
    expect(position(undefined)).toBeUndefined();
    expect(position([5, 5], { firstUnread: -1 })).toEqual({ above: 0, below: 0 });
  });
});
