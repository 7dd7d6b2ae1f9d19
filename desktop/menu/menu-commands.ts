import type { LogLevel } from '@common/desktop/desktop-bridge';
import { AppMenuEntry, EDIT_ACTIONS, MenuAction } from '@common/menu/app-menu';

import { sendToPage } from '../bridge/page-events';
import type { ElectronLogger } from '../host/electron-logger';
import type { LogLevels } from '../host/log-levels';
import type { Runtime } from '../host/runtime';
import type { MainWindow } from '../windows/main-window';

/** Actions for the focused window, which may be a call's. */
const FOR_WINDOW_IN_FRONT: readonly MenuAction[] = [...EDIT_ACTIONS, 'minimize', 'maximize'];

/**
 * Actions that open something in the main window. They can be chosen while that is closed, or behind a call's
 * window.
 */
const SHOWN_IN_MAIN_WINDOW: readonly MenuAction[] = [
  'create-channel',
  'create-dm',
  'all-organizations',
  'toggle-todos',
  'go-to',
  'mark-all-read',
  'find',
  'clear-app-data',
];

/** Carries out the actions of menus and their keys. Most of them are sent to the page. */
export class MenuCommands {
  constructor(
    private readonly electron: Runtime<'app' | 'BrowserWindow'>,
    private readonly logger: ElectronLogger,
    private readonly logLevels: LogLevels,
    private readonly mainWindow: MainWindow,
  ) {}

  run({ action, value }: AppMenuEntry): void {
    this.logger.debug('Menu action clicked:', action, value ?? '');
    switch (action) {
      case undefined:
        return;
      // Doesn't involve the page, because one that hangs mustn't keep the app open.
      case 'exit':
        return this.electron.app.quit();
      case 'download-logs':
        return void this.logger.downloadLogFile();
      case 'set-log-level':
        return this.logLevels.applyLogLevel(value as LogLevel);
      default:
        this.sendMenuAction(action);
    }
  }

  private sendMenuAction(action: MenuAction): void {
    const window = FOR_WINDOW_IN_FRONT.includes(action)
      ? this.electron.BrowserWindow.getFocusedWindow()
      : null;
    if (window) {
      sendToPage(window.webContents, 'onMenuAction', action);
      return;
    }
    if (SHOWN_IN_MAIN_WINDOW.includes(action)) {
      this.mainWindow.show();
    }
    this.mainWindow.send('onMenuAction', action);
  }
}
