import { timeSince } from './time-since';

const NOW = Date.parse('2026-03-04T12:00:00Z');
const DAY = 86_400;

it.each([
  [-59, 'Just now'],
  [-60, '1 minute ago'],
  [-119, '1 minute ago'],
  [-3599, '59 minutes ago'],
  [-3600, '1 hour ago'],
  [-DAY, 'yesterday'],
  [-8 * DAY, 'last week'],
  [-29 * DAY, '4 weeks ago'],
  [-45 * DAY, 'last month'],
  [-400 * DAY, 'last year'],
  [3 * DAY, 'in 3 days'],
  [30, 'Just now'],
])('a time %i seconds away reads "%s"', (seconds, expected) => {
  const time = new Date(NOW + seconds * 1000);
  expect(timeSince(time, NOW, 'normal', 'Just now')).toBe(expected);
  expect(timeSince(time.toISOString(), NOW, 'compact', 'Just now')).toBe(expected.replace(' ago', ''));
});

it.each([undefined, null, '', 'soon'])('no time (%j) reads nothing', (time) => {
  expect(timeSince(time, NOW, 'normal', 'Just now')).toBe('');
});
