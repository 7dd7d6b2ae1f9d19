import type { Input } from 'electron';

import { commandKey } from '@common/shortcuts/command-key';

type KeyPress = Pick<Input, 'key' | 'code' | 'control' | 'shift' | 'alt'>;

/** Keys with different names in events and in accelerators. */
const KEY_NAMES: Record<string, string> = {
  esc: 'escape',
  left: 'arrowleft',
  right: 'arrowright',
  plus: '+',
};

/**
 * A text for a combination of keys. It is the same for a key press and for the accelerator that matches it.
 */
export const pressedKeys = ({ key, code, control, shift, alt }: KeyPress): string =>
  [control && 'control', shift && 'shift', alt && 'alt', commandKey({ key, code }).toLowerCase()]
    .filter(Boolean)
    .join(' ');

/** Accelerators are read as on Windows and Linux, where "CmdOrCtrl" is the control key. */
export function keysOf(accelerator: string): string {
  const parts = accelerator.toLowerCase().split('+');
  const key = parts.at(-1) ?? '';
  return pressedKeys({
    key: KEY_NAMES[key] ?? key,
    code: '',
    control: parts.includes('cmdorctrl'),
    shift: parts.includes('shift'),
    alt: parts.includes('alt'),
  });
}
