import { ReadingMoment, newSince } from './new-line';

const READING: ReadingMoment = {
  chatId: 'c',
  isKnown: true,
  readUntil: '10:00',
  windowIsActive: true,
  firstUnread: undefined,
};

it.each<[string, Partial<ReadingMoment>, string | undefined, Partial<ReadingMoment>, string | undefined]>([
  ['stays when all has been read', { firstUnread: '10:01' }, '10:01', { readUntil: '10:08' }, '10:01'],
  ['comes with the messages', { isKnown: false }, undefined, { firstUnread: '10:01' }, '10:01'],
  ['stays away from what arrives under somebody’s eyes', {}, undefined, { firstUnread: '10:09' }, undefined],
  [
    'shows where news began in the meantime',
    {},
    '10:01',
    { windowIsActive: false, firstUnread: '10:09' },
    '10:09',
  ],
  ['goes to what is marked as unread', {}, undefined, { readUntil: '09:00', firstUnread: '09:01' }, '09:01'],
  ['belongs to one chat', {}, '10:01', { chatId: 'd' }, undefined],
])('the "New" line %s', (_, before, value, now, expected) => {
  expect(newSince({ ...READING, ...now }, { source: { ...READING, ...before }, value })).toBe(expected);
});
