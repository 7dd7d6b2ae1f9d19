import { BrowserWindow, Menu, MenuItemConstructorOptions, app } from 'electron';

import type { LogLevel } from '@common/desktop/desktop-bridge';
import { AppMenuEntry, MenuAction, appMenu, withoutSearch } from '@common/menu/app-menu';

import { sendToMainPage, sendToPage } from '../bridge/page-events';
import type { AppControl } from '../host/app-control';
import { ElectronLogger } from '../host/electron-logger';
import { showMainWindow } from '../windows/show-main-window';

/** What a person means for the window in front, also when that is a call's. */
const FOR_WINDOW_IN_FRONT: readonly MenuAction[] = [
  'undo',
  'redo',
  'cut',
  'copy',
  'paste',
  'select-all',
  'minimize',
  'maximize',
];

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

let isSearchEnabled = false;

/** The system's own menu bar, on macOS; elsewhere the client draws the same menus in its title bar. */
export function initApplicationMenu(control: AppControl): void {
  if (process.platform !== 'darwin') {
    return;
  }
  const menus = appMenu(process.platform).map(({ label, submenu }) => ({
    label,
    submenu: (isSearchEnabled ? submenu : withoutSearch(submenu)).map((entry) => toItem(entry, control)),
  }));
  Menu.setApplicationMenu(Menu.buildFromTemplate(menus));
}

export function setSearchEnabled(isEnabled: boolean, control: AppControl): void {
  ElectronLogger.debug('Setting search enabled:', isEnabled);
  isSearchEnabled = isEnabled;
  initApplicationMenu(control);
}

function toItem(entry: AppMenuEntry, control: AppControl): MenuItemConstructorOptions {
  const { label, accelerator, type, value, submenu } = entry;
  return {
    ...(label && { label }),
    ...(accelerator && { accelerator }),
    ...(type && { type }),
    ...(type === 'radio' && { checked: value === ElectronLogger.getLogLevel() }),
    ...(submenu && { submenu: submenu.map((child) => toItem(child, control)) }),
    ...(entry.action && { click: () => run(entry, control) }),
  };
}

function run({ action, value }: AppMenuEntry, control: AppControl): void {
  ElectronLogger.debug('Menu action clicked:', action, value ?? '');
  switch (action) {
    case undefined:
      return;
    // Not through the page: one that hangs must not keep the app open.
    case 'exit':
      return app.quit();
    case 'download-logs':
      return void ElectronLogger.downloadLogFile();
    case 'set-log-level':
      return control.applyLogLevel(value as LogLevel);
    default:
      sendMenuAction(action);
  }
}

function sendMenuAction(action: MenuAction): void {
  const window = FOR_WINDOW_IN_FRONT.includes(action) ? BrowserWindow.getFocusedWindow() : null;
  if (window) {
    sendToPage(window.webContents, 'onMenuAction', action);
    return;
  }
  if (SHOWN_IN_MAIN_WINDOW.includes(action)) {
    showMainWindow();
  }
  sendToMainPage('onMenuAction', action);
}
