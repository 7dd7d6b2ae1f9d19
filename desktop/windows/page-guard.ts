import type {
  BrowserWindowConstructorOptions,
  Event,
  WebContents,
  WebContentsWillNavigateEventParams,
} from 'electron';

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
      return { action: 'allow', outlivesOpener: true, overrideBrowserWindowOptions: popupOptions() };
    }
    openExternal(url);
    return { action: 'deny' };
  });
  page.on('did-create-window', (popup) => {
    WindowUtils.savePlacement('popup', popup);
    WindowUtils.followPlacement('popup', popup);
    forwardWindowVisibility(popup);
  });
  const stay = (event: Event<WebContentsWillNavigateEventParams>) => {
    if (event.isMainFrame && !isClientPage(event.url)) {
      event.preventDefault();
      openExternal(event.url);
    }
  };
  page.on('will-navigate', stay);
  page.on('will-redirect', stay);
}

function popupOptions(): BrowserWindowConstructorOptions {
  const { x, y, width, height, isFullScreen } = WindowUtils.ensureOnScreen('popup');
  return {
    ...frameOptions,
    x,
    y,
    width,
    height,
    // An explicit `false` would take the button for it away on macOS.
    ...(isFullScreen && { fullscreen: true }),
    // A call goes on at full rate behind other windows.
    webPreferences: { ...pagePreferences, backgroundThrottling: false },
  };
}
