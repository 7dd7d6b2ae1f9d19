import { readPoint, shiftInside } from './draggable-window.directive';

describe('a floating window', () => {
  const boundary = new DOMRect(0, 0, 800, 600);

  it.each<[string, DOMRect, { x: number; y: number }]>([
    ['stays where it lies inside', new DOMRect(10, 10, 300, 200), { x: 0, y: 0 }],
    ['comes back from beyond the lower right', new DOMRect(700, 500, 300, 200), { x: -200, y: -100 }],
    ['comes back from beyond the upper left', new DOMRect(-40, -5, 300, 200), { x: 40, y: 5 }],
    ['aligns left and top when it is too large', new DOMRect(20, 20, 900, 700), { x: -20, y: -20 }],
  ])('%s', (_, window, shift) => {
    const { x, y } = shiftInside(window, boundary);
    expect({ x: x + 0, y: y + 0 }).toEqual(shift);
  });

  it('ignores a stored position that is none', () => {
    expect(readPoint('{"x":10,"y":4}')).toEqual({ x: 10, y: 4 });
    for (const text of [null, '', 'x', 'null', '{"x":10,"y":"4"}', '{"x":10}']) {
      expect(readPoint(text)).toBeUndefined();
    }
  });
});
