import type { BrowserWindow, WebContents } from 'electron';

import type { ClipboardReader } from '../clipboard/clipboard-reader';
import type { AppExit } from '../host/app-exit';
import type { ElectronLogger } from '../host/electron-logger';
import { environment } from '../host/environment';
import type { LogLevels } from '../host/log-levels';
import type { Runtime } from '../host/runtime';
import type { DeepLinkQueue } from '../links/deep-link-queue';
import type { ScreenShare } from '../media/screen-share';
import type { ApplicationMenu } from '../menu/application-menu';
import type { Notifications } from '../notifications/notifications';
import type { PowerBlocker } from '../power/power-blocker';
import type { Snap } from '../power/snap';
import type { AppTray } from '../tray/app-tray';
import type { MainWindow } from '../windows/main-window';
import { performRole } from './edit-commands';
import type { PageCalls } from './page-calls';

/** The parts of the host that carry out the requests of pages. */
interface Collaborators {
  readonly calls: PageCalls;
  readonly clipboard: ClipboardReader;
  readonly exit: AppExit;
  readonly links: DeepLinkQueue;
  readonly logger: ElectronLogger;
  readonly logLevels: LogLevels;
  readonly mainWindow: MainWindow;
  readonly menu: ApplicationMenu;
  readonly notifications: Notifications;
  readonly powerBlocker: PowerBlocker;
  readonly screenShare: ScreenShare;
  readonly snap: Snap;
  readonly tray: AppTray;
}

/** Handles everything that pages ask through the bridge. */
export class RendererMethods {
  constructor(
    private readonly electron: Runtime<'app' | 'BrowserWindow'>,
    private readonly host: Collaborators,
  ) {}

  initRendererMethods(): void {
    this.answerRequests();
    this.obeyCommands();
  }

  private answerRequests(): void {
    const { calls, clipboard, links, logger, mainWindow, powerBlocker, snap } = this.host;
    calls.answerRequests({
      getAppVersion: () => {
        logger.debug(`Fetching application version... [v${environment.version}]`);
        return environment.version;
      },
      getAppName: () => this.electron.app.getName(),
      getOSPlatform: () => {
        logger.debug('platform: ', process.platform);
        return process.platform;
      },
      getLogLevel: () => logger.getLogLevel(),
      getHistory: ({ navigationHistory }) => ({
        entries: navigationHistory.getAllEntries().map(({ url, title }) => ({ url, title })),
        activeIndex: navigationHistory.getActiveIndex(),
      }),
      goToHistoryIndex: (page, index) => page.navigationHistory.goToIndex(index),
      clearHistory: (page) => page.navigationHistory.clear(),
      readClipboard: () => clipboard.readClipboard(),
      getPendingDeepLinks: (page) => links.drainPendingDeepLinks(page),
      getSnapMediaStatus: async () => {
        const status = await snap.getSnapMediaStatus();
        mainWindow.send('onSnapMediaStatus', status);
        return status;
      },
      callStart: (page) => {
        logger.debug('Starting call, preventing display sleep');
        powerBlocker.start(page);
      },
      callEnd: (page) => {
        logger.debug('Ending call, allowing display sleep');
        powerBlocker.stop(page);
      },
    });
  }

  private obeyCommands(): void {
    const { calls, exit, logger, logLevels, mainWindow, menu, notifications, screenShare, tray } = this.host;
    calls.obeyCommands({
      setUnreadCounts: (_page, counts) => tray.setUnreadCounts(counts),
      setSearchEnabled: (_page, isEnabled) => menu.setSearchEnabled(isEnabled),
      screenShareSourceSelected: (_page, sourceId) => screenShare.selectSource(sourceId),
      quitAndInstall: () => exit.quitAndInstall(),
      restartApp: () => exit.relaunchApp(),
      focusWindow: () => mainWindow.show(),
      minimize: (page) => this.windowOf(page)?.minimize(),
      maximize: (page) => toggleMaximized(this.windowOf(page)),
      close: (page) => this.windowOf(page)?.close(),
      quit: () => this.electron.app.quit(),
      clearAppData: () => void exit.clearAppData(),
      performRole,
      logDebug: (_page, ...values) => logger.debug(...values),
      logInfo: (_page, ...values) => logger.info(...values),
      logWarn: (_page, ...values) => logger.warn(...values),
      logError: (_page, ...values) => logger.error(...values),
      downloadLogFile: () => void logger.downloadLogFile(),
      setLogLevel: (_page, level) => logLevels.applyLogLevel(level),
      sendNotification: (_page, id, title, message, iconUrl) =>
        notifications.sendNotification({ id, title, message, iconUrl }),
      replaceMisspelling: (page, suggestion) => page.replaceMisspelling(suggestion),
      addToDictionary: (page, word) => void page.session.addWordToSpellCheckerDictionary(word),
      // The page's coordinates depend on its zoom, while the runtime expects whole pixels of the window.
      copyImageAt: (page, x, y) => {
        const zoom = page.getZoomFactor();
        page.copyImageAt(Math.round(x * zoom), Math.round(y * zoom));
      },
    });
  }

  private windowOf(page: WebContents): BrowserWindow | null {
    const window = this.electron.BrowserWindow.fromWebContents(page);
    if (!window) {
      this.host.logger.warn('No window found for webContents');
    }
    return window;
  }
}

function toggleMaximized(window: BrowserWindow | null): void {
  if (window?.isMaximized()) {
    window.unmaximize();
  } else {
    window?.maximize();
  }
}
