import { DateFilterType, isSelectable } from './selectable-days';

it.each<[DateFilterType, yesterday: boolean, today: boolean, tomorrow: boolean]>([
  ['none', true, true, true],
  ['future', true, true, false],
  ['past', false, true, true],
])('without the days of the kind "%s" the others can be chosen', (filter, ...expected) => {
  const now = new Date(2026, 2, 29, 15, 30);
  expect([28, 29, 30].map((day) => isSelectable(new Date(2026, 2, day), filter, now))).toEqual(expected);
  expect(isSelectable(null, filter, now)).toBe(false);
});
