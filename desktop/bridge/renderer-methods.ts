import { BrowserWindow, WebContents, app } from 'electron';

import { readClipboard } from '../clipboard/read-clipboard';
import type { AppControl } from '../host/app-control';
import { ElectronLogger } from '../host/electron-logger';
import { environment } from '../host/environment';
import { drainPendingDeepLinks } from '../links/deep-link-queue';
import { setSearchEnabled } from '../menu/application-menu';
import { showNotification } from '../notifications/notifications';
import { PowerBlocker } from '../power/power-blocker';
import { getSnapMediaStatus } from '../power/snap';
import { AppTray } from '../tray/app-tray';
import { showMainWindow } from '../windows/show-main-window';
import { performRole } from './edit-commands';
import { answerRequests, obeyCommands } from './page-calls';
import { sendToMainPage } from './page-events';

/** Answers everything that pages ask through their bridge. */
export function initRendererMethods(control: AppControl & { quitAndInstall(): void }): void {
  answerRequests({
    getAppVersion: () => {
      ElectronLogger.debug(`Fetching application version... [v${environment.version}]`);
      return environment.version;
    },
    getAppName: () => app.getName(),
    getOSPlatform: () => {
      ElectronLogger.debug('platform: ', process.platform);
      return process.platform;
    },
    getLogLevel: () => ElectronLogger.getLogLevel(),
    getHistory: ({ navigationHistory }) => ({
      entries: navigationHistory.getAllEntries().map(({ url, title }) => ({ url, title })),
      activeIndex: navigationHistory.getActiveIndex(),
    }),
    goToHistoryIndex: (page, index) => page.navigationHistory.goToIndex(index),
    clearHistory: (page) => page.navigationHistory.clear(),
    readClipboard,
    getPendingDeepLinks: drainPendingDeepLinks,
    getSnapMediaStatus: async () => {
      const status = await getSnapMediaStatus();
      sendToMainPage('onSnapMediaStatus', status);
      return status;
    },
    callStart: (page) => {
      ElectronLogger.debug('Starting call, preventing display sleep');
      PowerBlocker.start(page);
    },
    callEnd: (page) => {
      ElectronLogger.debug('Ending call, allowing display sleep');
      PowerBlocker.stop(page);
    },
  });

  obeyCommands({
    setUnreadCounts: (_page, counts) => AppTray.setUnreadCounts(counts),
    setSearchEnabled: (_page, isEnabled) => setSearchEnabled(isEnabled, control),
    quitAndInstall: () => control.quitAndInstall(),
    restartApp: () => control.relaunchApp(),
    focusWindow: showMainWindow,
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
    // The page counts in its own pixels, the runtime in whole ones of the window.
    copyImageAt: (page, x, y) => {
      const zoom = page.getZoomFactor();
      page.copyImageAt(Math.round(x * zoom), Math.round(y * zoom));
    },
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
