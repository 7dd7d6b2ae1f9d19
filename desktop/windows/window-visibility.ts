import type { BrowserWindow } from 'electron';

import { sendToPage } from '../bridge/page-events';

/** Tells a window's page whether it can be seen: a call's video rests meanwhile. */
export function forwardWindowVisibility(window: BrowserWindow): void {
  const tell = (isVisible: boolean) => {
    if (!window.isDestroyed()) {
      sendToPage(window.webContents, 'onWindowVisibility', isVisible);
    }
  };
  window.on('minimize', () => tell(false));
  window.on('hide', () => tell(false));
  window.on('restore', () => tell(true));
  window.on('show', () => tell(!window.isMinimized()));
}
