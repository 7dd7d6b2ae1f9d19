import type { LogLevel } from '@common/desktop/desktop-bridge';
import { AppMenuEntry, EDIT_ACTIONS, MenuAction } from '@common/menu/app-menu';

import { sendToPage } from '../bridge/page-events';
import type { ElectronLogger } from '../host/electron-logger';
import type { LogLevels } from '../host/log-levels';
import type { Runtime } from '../host/runtime';
import type { MainWindow } from '../windows/main-window';

/** What a person means for the window in front, also when that is a call's. */
const FOR_WINDOW_IN_FRONT: readonly MenuAction[] = [...EDIT_ACTIONS, 'minimize', 'maximize'];

/** What opens in the main window. The menu is also there while that is closed or behind a call's. */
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

/** Does what an entry of the menus says, chosen there or by its keys; most of it is the page's to do. */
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
      // Not through the page: one that hangs must not keep the app open.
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
