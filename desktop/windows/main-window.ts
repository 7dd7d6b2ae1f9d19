import { BrowserWindow, app } from 'electron';

import { sendToMainPage } from '../bridge/page-events';
import { ElectronLogger } from '../host/electron-logger';
import { rendererAppPort } from '../host/environment';
import { hostState } from '../host/host-state';
import { clientAddress } from './client-page';
import { frameOptions, pagePreferences } from './window-options';
import { forwardWindowVisibility } from './window-visibility';
import { WindowUtils } from './window-utils';

const MINIMUM_SIZE = 576;
const SHOW_AT_LATEST_MS = 10_000;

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

/** Where the graphics process fails a page never draws: its window shows all the same. */
function showWhenDrawn(window: BrowserWindow, show: () => void): void {
  const showFor = (reason: string) => () => {
    clearTimeout(timer);
    if (!window.isVisible()) {
      ElectronLogger.debug(`Showing main window (${reason})`);
      show();
    }
  };
  const timer = setTimeout(showFor('timeout-fallback'), SHOW_AT_LATEST_MS);
  window.once('ready-to-show', showFor('ready-to-show'));
  window.once('closed', () => clearTimeout(timer));
}
