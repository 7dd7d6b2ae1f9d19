import { ChatMessage } from '@common/protocol/chat-records';

import { emptyWindow, withPage } from '../messages/history/message-window';
import { ReadInformation, unreadInThreads } from './read-information';
import { readMarkBefore } from './read-marks';

const at = (second: number) => `2026-01-01T10:00:0${second}.000Z`;
const message = (second: number): ChatMessage => ({
  id: `${second}`,
  chatId: 'c',
  body: [],
  createdDateTime: at(second),
});

it.each([
  ['4', false, at(3)],
  // The message before the oldest loaded one is unknown.
  ['3', false, '2026-01-01T10:00:02.999Z'],
  ['3', true, at(0)],
  ['9', true, undefined],
])('marking message %s unread, all loaded: %s, reads up to %s', (id, loadedAllMessages, mark) => {
  const window = { ...withPage(emptyWindow, [message(3), message(4)]), loadedAllMessages };
  expect(readMarkBefore(window, id, at(0))).toBe(mark);
});

it('sums what is unread in threads, muted ones left out', () => {
  const unread = (id: string, count: number, parentChannelId?: string): ReadInformation => ({
    id,
    parentChannelId,
    lastReadDateTime: at(0),
    unreadMessageCount: count,
    unreadMentionCount: 1,
  });
  const sums = unreadInThreads(
    [unread('a', 2, 'c'), unread('b', 3, 'c'), unread('muted', 9, 'c'), unread('c', 5)],
    (id) => id === 'muted',
  );
  expect([...sums]).toEqual([['c', { messages: 5, mentions: 2 }]]);
});
