import type { Input } from 'electron';

type KeyPress = Pick<Input, 'key' | 'control' | 'shift' | 'alt'>;

/** Keys that events call otherwise than accelerators do. */
const KEY_NAMES: Record<string, string> = {
  esc: 'escape',
  left: 'arrowleft',
  right: 'arrowright',
  plus: '+',
};

/** One text for the same keys, whether an accelerator names them or a person presses them. */
export const pressedKeys = ({ key, control, shift, alt }: KeyPress): string =>
  [control && 'control', shift && 'shift', alt && 'alt', key.toLowerCase()].filter(Boolean).join(' ');

/** As on Windows and Linux. */
export function keysOf(accelerator: string): string {
  const parts = accelerator.toLowerCase().split('+');
  const key = parts.at(-1) ?? '';
  return pressedKeys({
    key: KEY_NAMES[key] ?? key,
    control: parts.includes('cmdorctrl'),
    shift: parts.includes('shift'),
    alt: parts.includes('alt'),
  });
}
