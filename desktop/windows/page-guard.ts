import type { BrowserWindowConstructorOptions, WebContents } from 'electron';

import { ElectronLogger } from '../host/electron-logger';
import { isCallPage, isClientPage } from './client-page';
import { openExternal } from './external-links';
import { frameOptions, pagePreferences } from './window-options';
import { forwardWindowVisibility } from './window-visibility';
import { WindowUtils } from './window-utils';

/** No page leaves the client or opens another window than a call's; what else people click opens outside. */
export function guardPage(page: WebContents): void {
  page.setWindowOpenHandler(({ url }) => {
    ElectronLogger.debug('Attempting to open URL:', url);
    if (isCallPage(url)) {
      return { action: 'allow', overrideBrowserWindowOptions: popupOptions() };
    }
    openExternal(url);
    return { action: 'deny' };
  });
  page.on('did-create-window', (popup) => {
    WindowUtils.savePlacement('popup', popup);
    WindowUtils.followPlacement('popup', popup);
    forwardWindowVisibility(popup);
  });
  page.on('will-navigate', (event) => {
    if (!isClientPage(event.url)) {
      event.preventDefault();
      openExternal(event.url);
    }
  });
}

function popupOptions(): BrowserWindowConstructorOptions {
  const { x, y, width, height, isFullScreen } = WindowUtils.ensureOnScreen('popup');
  return {
    ...frameOptions,
    x,
    y,
    width,
    height,
    fullscreen: isFullScreen,
    // A call goes on at full rate behind other windows.
    webPreferences: { ...pagePreferences, backgroundThrottling: false },
  };
}
