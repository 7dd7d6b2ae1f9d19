import { timeZoneOptions } from './time-zones';

it('offers each time zone once, also those that the platform leaves out, and none that it does not know', () => {
  const options = timeZoneOptions(['Asia/Kolkata', 'America/Argentina/Buenos_Aires', 'Mars/Olympus']);
  const labels = new Map(options.map(({ id, label }) => [id, label]));
  expect(labels.size).toBe(options.length);
  expect(
    ['Asia/Kolkata', 'America/Argentina/Buenos_Aires', 'Mars/Olympus'].map((id) => labels.get(id)),
  ).toEqual(['Asia / Kolkata (GMT+5:30)', 'America / Argentina / Buenos Aires (GMT-3)', undefined]);
  expect(labels.get('UTC')).toMatch(/^UTC \(GMT/);
});
