import { expect, it } from 'vitest';

import { keysOf, pressedKeys } from './keys';

it.each([
  ['CmdOrCtrl+Shift+N', { key: 'N', code: 'KeyN', control: true, shift: true, alt: false }],
  ['CmdOrCtrl+Plus', { key: '+', code: 'BracketRight', control: true, shift: false, alt: false }],
  ['Shift+Esc', { key: 'Escape', code: 'Escape', control: false, shift: true, alt: false }],
  ['Alt+Left', { key: 'ArrowLeft', code: 'ArrowLeft', control: false, shift: false, alt: true }],
  ['F11', { key: 'F11', code: 'F11', control: false, shift: false, alt: false }],
  // On a Russian or Thai keyboard the place counts, on a French one the character.
  ['CmdOrCtrl+Shift+T', { key: 'Е', code: 'KeyT', control: true, shift: true, alt: false }],
  ['CmdOrCtrl+N', { key: '\u0e37', code: 'KeyN', control: true, shift: false, alt: false }],
  ['CmdOrCtrl+Q', { key: 'q', code: 'KeyA', control: true, shift: false, alt: false }],
])('%s is what a person presses', (accelerator, press) =>
  expect(keysOf(accelerator)).toBe(pressedKeys(press)),
);
