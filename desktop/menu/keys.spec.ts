import { expect, it } from 'vitest';

import { keysOf, pressedKeys } from './keys';

it.each([
  ['CmdOrCtrl+Shift+N', { key: 'N', control: true, shift: true, alt: false }],
  ['CmdOrCtrl+Plus', { key: '+', control: true, shift: false, alt: false }],
  ['Shift+Esc', { key: 'Escape', control: false, shift: true, alt: false }],
  ['Alt+Left', { key: 'ArrowLeft', control: false, shift: false, alt: true }],
  ['F11', { key: 'F11', control: false, shift: false, alt: false }],
])('%s is what a person presses', (accelerator, press) =>
  expect(keysOf(accelerator)).toBe(pressedKeys(press)),
);
