import { isAimingAt } from './menu-aim';

describe('isAimingAt', () => {
  const submenu = { left: 200, right: 400, top: 100, bottom: 300 };

  it.each([
    ['on the submenu', { x: 250, y: 150 }, undefined, true],
    ['24 px beside it', { x: 176, y: 324 }, undefined, true],
    ['farther away without having left an item', { x: 175, y: 200 }, undefined, false],
    ['on the way from the left', { x: 140, y: 130 }, { x: 100, y: 110 }, true],
    ['on the way from the right', { x: 450, y: 130 }, { x: 500, y: 110 }, true],
    ['moving straight down instead', { x: 100, y: 180 }, { x: 100, y: 110 }, false],
    ['moving away from it', { x: 60, y: 110 }, { x: 100, y: 110 }, false],
    ['below, from an anchor between its sides', { x: 300, y: 350 }, { x: 300, y: 400 }, false],
  ])('%s', (_, pointer, anchor, expected) => {
    expect(isAimingAt(submenu, pointer, anchor)).toBe(expected);
  });
});
