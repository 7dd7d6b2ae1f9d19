import { ReadingMoment, newAfter } from './new-line';

const READING: ReadingMoment = {
  chatId: 'c',
  isKnown: true,
  readUntil: '10:00',
  isSeen: true,
  isAway: false,
  hasUnread: false,
};
const NEWS = { hasUnread: true };

it.each<[string, Partial<ReadingMoment>, string | undefined, Partial<ReadingMoment>, string | undefined]>([
  ['stays when all has been read', NEWS, '10:00', { readUntil: '10:08' }, '10:00'],
  ['comes with the messages', { isKnown: false }, undefined, NEWS, '10:00'],
  ['stays away from what arrives under somebody’s eyes', {}, undefined, NEWS, undefined],
  ['shows where news began in the meantime', {}, '09:00', { isSeen: false, ...NEWS }, '10:00'],
  ['shows what has arrived below the screen', {}, '09:00', { isAway: true, ...NEWS }, '10:00'],
  [
    'stays while somebody reads their way down to the newest',
    { isAway: true, ...NEWS },
    '09:00',
    { isAway: true, readUntil: '10:05', ...NEWS },
    '09:00',
  ],
  ['goes to what is marked as unread', {}, undefined, { readUntil: '09:00', ...NEWS }, '09:00'],
  ['belongs to one chat', {}, '10:00', { chatId: 'd' }, undefined],
])('the "New" line %s', (_, before, value, now, expected) => {
  expect(newAfter({ ...READING, ...now }, { source: { ...READING, ...before }, value })).toBe(expected);
});
