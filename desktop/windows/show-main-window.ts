import type { BrowserWindow } from 'electron';

import { ElectronLogger } from '../host/electron-logger';
import { hostState } from '../host/host-state';

const SHOW_AT_LATEST_MS = 10_000;

/** Windows whose pages have still to draw. */
const blank = new WeakSet<BrowserWindow>();

/**
 * Brings the main window to the front, whether it was hidden, minimized or behind others. While it is blank it
 * stays away: it comes by itself, as it was left.
 */
export function showMainWindow(): void {
  const window = hostState.mainWindow;
  if (window && !blank.has(window)) {
    if (window.isMinimized()) {
      window.restore();
    }
    window.show();
  }
}

/** Where the graphics process fails a page never draws: its window shows all the same. */
export function showWhenDrawn(window: BrowserWindow, show: () => void): void {
  blank.add(window);
  const showFor = (reason: string) => () => {
    clearTimeout(timer);
    if (blank.delete(window)) {
      ElectronLogger.debug(`Showing main window (${reason})`);
      show();
    }
  };
  const timer = setTimeout(showFor('timeout-fallback'), SHOW_AT_LATEST_MS);
  window.once('ready-to-show', showFor('ready-to-show'));
  window.once('closed', () => clearTimeout(timer));
}
