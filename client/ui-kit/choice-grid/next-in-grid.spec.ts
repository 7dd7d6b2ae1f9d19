import { nextInGrid } from './next-in-grid';

it.each([
  [0, 'ArrowRight', 1],
  [2, 'ArrowRight', 3],
  [0, 'ArrowLeft', 0],
  [1, 'ArrowDown', 4],
  [4, 'ArrowUp', 1],
  // The last row has no third item, so the focus stays.
  [2, 'ArrowDown', 2],
  [2, 'End', 4],
  [2, 'Enter', undefined],
])('from choice %i of two rows of three, %s leads to %s', (index, key, expected) => {
  const places = [0, 1, 2, 3, 4].map((item) => ({ x: (item % 3) * 28, y: Math.floor(item / 3) * 28 }));
  expect(nextInGrid(places, index, key)).toBe(expected);
});
