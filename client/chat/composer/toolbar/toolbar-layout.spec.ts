import { TOOLBAR_GROUPS, computeOverflowButtons } from './toolbar-layout';

const ALL = TOOLBAR_GROUPS.flat();

describe('the buttons that a narrow toolbar puts into its menu', () => {
  it.each([
    [646, []],
    [645, ['heading', 'table']],
    [600, ['heading', 'table', 'code-block']],
    [31, 16],
    [0, []],
  ])('at %i pixels', (available, expected) => {
    const overflowed = computeOverflowButtons({ available, button: 32 }, ALL);
    expect(typeof expected === 'number' ? overflowed.length : overflowed).toEqual(expected);
  });

  it('are none before the first measure', () => {
    expect(computeOverflowButtons(undefined, ALL)).toEqual([]);
    expect(computeOverflowButtons({ available: 300, button: 0 }, ALL)).toEqual([]);
  });
});
