import type { BrowserWindow } from 'electron';

import { sendToPage } from '../bridge/page-events';

/** Tells a page whether its window is visible, so that a call can pause its video. */
export function forwardWindowVisibility(window: BrowserWindow): void {
  const tell = (isVisible: boolean) => {
    if (!window.isDestroyed()) {
      sendToPage(window.webContents, 'onWindowVisibility', isVisible);
    }
  };
  window.on('minimize', () => tell(false));
  window.on('hide', () => tell(false));
  window.on('restore', () => tell(true));
  // On Windows, a minimized full-screen window emits only this when it comes back.
  window.on('enter-full-screen', () => tell(true));
  window.on('show', () => tell(!window.isMinimized()));
}
