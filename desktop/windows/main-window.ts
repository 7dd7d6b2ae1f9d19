import { BrowserWindow, app } from 'electron';

import { sendToMainPage } from '../bridge/page-events';
import { ElectronLogger } from '../host/electron-logger';
import { rendererAppPort } from '../host/environment';
import { hostState } from '../host/host-state';
import { clientAddress } from './client-page';
import { showWhenDrawn } from './show-main-window';
import { frameOptions, pagePreferences } from './window-options';
import { forwardWindowVisibility } from './window-visibility';
import { WindowUtils } from './window-utils';

const MINIMUM_SIZE = 576;

/** Makes the main window, hidden until its page has drawn. */
export function initMainWindow(): BrowserWindow {
  ElectronLogger.debug('Initializing main window');
  const { x, y, width, height, isMaximized, isFullScreen } = WindowUtils.ensureOnScreen('main');
  const window = new BrowserWindow({
    ...frameOptions,
    x,
    y,
    width,
    height,
    minWidth: MINIMUM_SIZE,
    minHeight: MINIMUM_SIZE,
    show: false,
    webPreferences: pagePreferences,
  });
  hostState.mainWindow = window;
  // The saved edges only choose the display.
  window.center();
  showWhenDrawn(window, () => {
    // Both show a hidden window at once, so they wait for the page as well.
    if (isFullScreen) {
      window.setFullScreen(true);
    } else if (isMaximized) {
      window.maximize();
    }
    window.show();
  });
  window.once('show', () => WindowUtils.followPlacement('main', window));
  forwardWindowVisibility(window);
  window.webContents.on('context-menu', (_event, { misspelledWord, dictionarySuggestions }) =>
    sendToMainPage('onContextMenuData', { misspelledWord, suggestions: dictionarySuggestions }),
  );
  window.on('close', (event) => {
    if (process.platform === 'darwin' && !hostState.isQuitting) {
      event.preventDefault();
      hideOnMac(window);
    }
  });
  window.on('closed', () => (hostState.mainWindow = undefined));
  return window;
}

export function loadMainWindow(window: BrowserWindow): void {
  ElectronLogger.debug(
    `Loading main window from ${app.isPackaged ? 'file' : `localhost:${rendererAppPort}`}`,
  );
  window
    .loadURL(clientAddress())
    .catch((error: unknown) => ElectronLogger.error('Failed to load the client:', error));
  if (!app.isPackaged) {
    window.webContents.openDevTools({ mode: 'detach' });
  }
}

/** A window that is hidden in full screen leaves a black one behind. */
function hideOnMac(window: BrowserWindow): void {
  if (window.isFullScreen()) {
    window.once('leave-full-screen', () => window.hide());
    window.setFullScreen(false);
  } else {
    window.hide();
  }
}
