/*
 * Checks that maxValue alone decides on hours: 6000 of 3000 seconds stays in minutes, as 100:00.
 */
import { secToTimespan } from './sec-to-timespan';

it.each([
  [0, 0, '00:00'],
  [75, 200, '01:15'],
  [75, 4000, '00:01:15'],
  [3725, 3725, '01:02:05'],
  [59.6, 100, '01:00'],
  [3600, 3600, '01:00:00'],
  [6000, 3000, '100:00'],
])('shows %d of %d seconds as %s', (value, maxValue, text) => {
  expect(secToTimespan({ value, maxValue })).toBe(text);
});
