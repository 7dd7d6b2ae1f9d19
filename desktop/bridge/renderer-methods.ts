import { BrowserWindow, WebContents, app } from 'electron';

import type { LogLevel } from '@common/desktop/desktop-bridge';

import { readClipboard } from '../clipboard/read-clipboard';
import { ElectronLogger } from '../host/electron-logger';
import { environment } from '../host/environment';
import { hostState } from '../host/host-state';
import { showNotification } from '../notifications/notifications';
import { performRole } from './edit-commands';
import { answerRequests, obeyCommands } from './page-calls';

/** What pages may ask of the app's life. */
export interface AppControl {
  applyLogLevel(level: LogLevel): void;
  clearAppData(): Promise<void>;
  relaunchApp(): void;
}

/** Answers everything that pages ask through their bridge. */
export function initRendererMethods(control: AppControl): void {
  answerRequests({
    getAppVersion: () => environment.version,
    getAppName: () => app.getName(),
    getOSPlatform: () => process.platform,
    getLogLevel: () => ElectronLogger.getLogLevel(),
    getHistory: ({ navigationHistory }) => ({
      entries: navigationHistory.getAllEntries().map(({ url, title }) => ({ url, title })),
      activeIndex: navigationHistory.getActiveIndex(),
    }),
    goToHistoryIndex: (page, index) => page.navigationHistory.goToIndex(index),
    clearHistory: (page) => page.navigationHistory.clear(),
    readClipboard,
  });

  obeyCommands({
    restartApp: () => control.relaunchApp(),
    focusWindow: () => hostState.mainWindow?.show(),
    minimize: (page) => windowOf(page)?.minimize(),
    maximize: (page) => toggleMaximized(windowOf(page)),
    close: (page) => windowOf(page)?.close(),
    quit: () => app.quit(),
    clearAppData: () => void control.clearAppData(),
    performRole,
    logDebug: (_page, ...values) => ElectronLogger.debug(...values),
    logInfo: (_page, ...values) => ElectronLogger.info(...values),
    logWarn: (_page, ...values) => ElectronLogger.warn(...values),
    logError: (_page, ...values) => ElectronLogger.error(...values),
    downloadLogFile: () => void ElectronLogger.downloadLogFile(),
    setLogLevel: (_page, level) => control.applyLogLevel(level),
    sendNotification: (_page, id, title, message, iconUrl) =>
      showNotification({ id, title, message, iconUrl }),
    replaceMisspelling: (page, suggestion) => page.replaceMisspelling(suggestion),
    addToDictionary: (page, word) => void page.session.addWordToSpellCheckerDictionary(word),
    copyImageAt: (page, x, y) => page.copyImageAt(x, y),
  });
}

function windowOf(page: WebContents): BrowserWindow | null {
  const window = BrowserWindow.fromWebContents(page);
  if (!window) {
    ElectronLogger.warn('No window found for webContents');
  }
  return window;
}

function toggleMaximized(window: BrowserWindow | null): void {
  if (window?.isMaximized()) {
    window.unmaximize();
  } else {
    window?.maximize();
  }
}
