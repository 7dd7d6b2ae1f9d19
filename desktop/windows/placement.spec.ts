import { expect, it } from 'vitest';

import { placeOnScreen } from './placement';

const primary = { x: 0, y: 30, width: 1920, height: 1050 };
const left = { x: -1280, y: 0, width: 1280, height: 1024 };
const saved = { x: -900, y: 100, width: 800, height: 600, isMaximized: true, isFullScreen: false };
const centred = { x: 320, y: 195, width: 1280, height: 720, isMaximized: false, isFullScreen: false };

it.each([
  ['stays on its display', saved, [primary, left], saved],
  ['comes back from a display that is gone', saved, [primary], centred],
  ['comes back when it only touches the edge', { ...saved, x: -800 }, [primary], centred],
  [
    'comes back no larger than the display',
    { ...saved, width: 4000, height: 3000, x: -9000 },
    [primary],
    { ...centred, ...primary },
  ],
])('a window %s', (_, placement, areas, expected) =>
  expect(placeOnScreen(placement, areas, primary)).toEqual(expected),
);
