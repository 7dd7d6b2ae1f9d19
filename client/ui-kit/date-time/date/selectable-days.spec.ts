import { DateFilterType, isSelectable } from './selectable-days';

describe('the days that can be chosen', () => {
  // On this day the clocks go forward there: it has 23 hours.
  beforeEach(() => vi.stubEnv('TZ', 'Europe/Berlin'));
  afterEach(() => vi.unstubAllEnvs());

  it.each<[DateFilterType, yesterday: boolean, today: boolean, tomorrow: boolean]>([
    ['none', true, true, true],
    ['future', true, true, false],
    ['past', false, true, true],
  ])('without the kind "%s"', (filter, ...expected) => {
    const now = new Date(2026, 2, 29, 15, 30);
    expect(new Date(2026, 2, 30).getTime() - new Date(2026, 2, 29).getTime()).toBe(23 * 3_600_000);
    expect([28, 29, 30].map((day) => isSelectable(new Date(2026, 2, day), filter, now))).toEqual(expected);
    expect(isSelectable(null, filter, now)).toBe(false);
  });
});
