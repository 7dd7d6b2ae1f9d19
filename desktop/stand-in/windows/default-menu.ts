import { pressedKeys } from '../../menu/keys';
import type { KeyInput } from './protocol';

interface Target {
  readonly webContents: { reload(): void };
  close(): void;
  minimize(): void;
  isFullScreen(): boolean;
  setFullScreen(isFullScreen: boolean): void;
}

const KEYS: Record<string, (window: Target) => void> = {
  'control w': (window) => window.close(),
  'control m': (window) => window.minimize(),
  'control r': ({ webContents }) => webContents.reload(),
  'control shift r': ({ webContents }) => webContents.reload(),
  f11: (window) => window.setFullScreen(!window.isFullScreen()),
};

/**
 * Keys of the default menu, which an app has if it sets none. The menu is invisible in frameless windows, but
 * its keys work.
 */
export function runDefaultMenu(window: Target, input: KeyInput): void {
  KEYS[pressedKeys(input)]?.(window);
}
