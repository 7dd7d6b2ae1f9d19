import { localTime } from './local-time';

it.each([
  ['America/New_York', '9:05 PM'],
  ['Asia/Kolkata', '7:35 AM'],
  ['Mars/Olympus', undefined],
])('the time of somebody in %s', (timeZone, expected) => {
  expect(localTime(new Date('2025-01-02T02:05:40Z'), timeZone)).toBe(expected);
});
