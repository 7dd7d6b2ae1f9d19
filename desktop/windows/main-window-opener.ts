import type { BrowserWindow } from 'electron';

import type { AppExit } from '../host/app-exit';
import type { ElectronLogger } from '../host/electron-logger';
import { rendererAppPort } from '../host/environment';
import type { Runtime } from '../host/runtime';
import type { ClientPage } from './client-page';
import type { MainWindow } from './main-window';
import { frameOptions, pagePreferences } from './window-options';
import type { WindowUtils } from './window-utils';
import { forwardWindowVisibility } from './window-visibility';

const MINIMUM_SIZE = 576;

/** Creates the main window and loads the client into it. */
export class MainWindowOpener {
  constructor(
    private readonly electron: Runtime<'app' | 'BrowserWindow'>,
    private readonly logger: ElectronLogger,
    private readonly mainWindow: MainWindow,
    private readonly placements: WindowUtils,
    private readonly client: ClientPage,
    private readonly exit: AppExit,
  ) {}

  /** Creates the window, which stays hidden until its page has been drawn. */
  initMainWindow(): BrowserWindow {
    this.logger.debug('Initializing main window');
    const { x, y, width, height, isMaximized, isFullScreen } = this.placements.ensureOnScreen('main');
    const window = new this.electron.BrowserWindow({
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
    // The saved position only decides on which display the window is centred.
    window.center();
    this.mainWindow.take(window, () => {
      // Both calls would show a hidden window, so they wait until the page has been drawn.
      if (isFullScreen) {
        window.setFullScreen(true);
      } else if (isMaximized) {
        window.maximize();
      }
      window.show();
    });
    window.once('show', () => this.placements.followPlacement('main', window));
    forwardWindowVisibility(window);
    window.webContents.on('context-menu', (_event, { misspelledWord, dictionarySuggestions }) =>
      this.mainWindow.send('onContextMenuData', { misspelledWord, suggestions: dictionarySuggestions }),
    );
    window.on('close', (event) => {
      if (process.platform === 'darwin' && !this.exit.isQuitting) {
        event.preventDefault();
        hideOnMac(window);
      }
    });
    return window;
  }

  loadMainWindow(window: BrowserWindow): void {
    const { isPackaged } = this.electron.app;
    this.logger.debug(`Loading main window from ${isPackaged ? 'file' : `localhost:${rendererAppPort}`}`);
    window
      .loadURL(this.client.address)
      .catch((error: unknown) => this.logger.error('Failed to load the client:', error));
    if (!isPackaged) {
      window.webContents.openDevTools({ mode: 'detach' });
    }
  }
}

/** Hiding a window in full screen would leave a black screen, so it leaves full screen first. */
function hideOnMac(window: BrowserWindow): void {
  if (window.isFullScreen()) {
    window.once('leave-full-screen', () => window.hide());
    window.setFullScreen(false);
  } else {
    window.hide();
  }
}
