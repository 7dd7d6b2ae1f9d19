import { EmojiRecord } from '../emoji-record';
import { EmojiSection, moveInGrid, placeSections, rowsInSight } from './emoji-grid';
import { placePanel } from './panel-placement';

describe('placePanel', () => {
  const place = (
    [left, top]: [number, number],
    [innerWidth, innerHeight]: [number, number] = [1200, 900],
    isAligned = true,
  ) => {
    const trigger = { left, top, width: 30, height: 30 };
    const pointer = { x: left + 15, y: top + 15 };
    const { top: y, right } = placePanel(trigger, pointer, { innerWidth, innerHeight }, isAligned);
    return [innerWidth - right - 384, y];
  };

  it.each<[string, Parameters<typeof place>, [number, number]]>([
    ['below, in line with the left side', [[100, 100]], [100, 140]],
    ['below, in line with the right side', [[900, 100]], [546, 140]],
    ['above a trigger near the bottom', [[100, 850]], [100, 372]],
    ['under the header', [[100, 500]], [100, 64]],
    ['docked at the right edge', [[100, 100], [1200, 900], false], [800, 140]],
    [
      'a little from the top of a low window',
      [
        [100, 400],
        [1200, 500],
      ],
      [100, 8],
    ],
    [
      'whole in a narrow window',
      [
        [300, 100],
        [420, 900],
      ],
      [8, 140],
    ],
    [
      'whole beside the right edge',
      [
        [180, 100],
        [500, 900],
      ],
      [108, 140],
    ],
  ])('%s', (_, args, leftAndTop) => {
    expect(place(...args)).toEqual(leftAndTop);
  });
});

describe('the grid', () => {
  const section = (id: string, count: number): EmojiSection => ({
    id,
    label: id,
    emojis: Array.from({ length: count }, () => ({}) as EmojiRecord),
  });
  const sections = [section('a', 11), section('b', 30)];

  it.each<[Parameters<typeof moveInGrid>[2], [number, number], [number, number]]>([
    ['ArrowRight', [0, 10], [1, 0]],
    ['ArrowLeft', [1, 0], [0, 10]],
    ['ArrowLeft', [0, 0], [0, 0]],
    ['ArrowDown', [0, 5], [0, 10]],
    ['ArrowDown', [0, 10], [1, 1]],
    ['ArrowUp', [1, 5], [0, 10]],
    ['ArrowUp', [1, 12], [1, 3]],
    ['ArrowDown', [1, 29], [1, 29]],
  ])('%s leads from %j to %j', (key, [from, fromIndex], [to, toIndex]) => {
    expect(moveInGrid(sections, { section: from, index: fromIndex }, key)).toEqual({
      section: to,
      index: toIndex,
    });
  });

  it('holds all rows in sight and few others', () => {
    const [first, second] = placeSections([section('a', 9), section('b', 900)]);
    if (!first || !second) {
      throw new Error('Two sections go in.');
    }
    expect(second.top).toBe(68);
    expect(rowsInSight(first, 2000, 360)).toEqual({ first: 1, end: 1 });
    const { first: from, end } = rowsInSight(second, 1900, 360);
    expect(from).toBeLessThanOrEqual(50);
    expect(end).toBeGreaterThanOrEqual(60);
    expect(end - from).toBeLessThan(20);
  });
});
