import type { BrowserWindow, Event } from 'electron';

import type { RendererMethods } from '../bridge/renderer-methods';
import type { DeepLinkQueue } from '../links/deep-link-queue';
import type { ProtocolHandler } from '../links/protocol-handler';
import type { Permissions } from '../media/permissions';
import type { ScreenShare } from '../media/screen-share';
import type { ApplicationMenu } from '../menu/application-menu';
import type { Shortcuts } from '../menu/shortcuts';
import type { PowerEvents } from '../power/power-events';
import type { Snap } from '../power/snap';
import type { AppTray } from '../tray/app-tray';
import type { DynamicUpdater } from '../updates/dynamic-updater';
import type { MainWindow } from '../windows/main-window';
import type { MainWindowOpener } from '../windows/main-window-opener';
import type { PageGuard } from '../windows/page-guard';
import type { AppExit } from './app-exit';
import type { ElectronLogger } from './electron-logger';
import { environment } from './environment';
import type { HalvioStore } from './halvio-store';
import type { Runtime } from './runtime';

/** The parts that the app starts and stops, in this order. */
interface Parts {
  readonly exit: AppExit;
  readonly guard: PageGuard;
  readonly links: DeepLinkQueue;
  readonly logger: ElectronLogger;
  readonly mainWindow: MainWindow;
  readonly menu: ApplicationMenu;
  readonly opener: MainWindowOpener;
  readonly permissions: Permissions;
  readonly power: PowerEvents;
  readonly protocol: ProtocolHandler;
  readonly rendererMethods: RendererMethods;
  readonly screenShare: ScreenShare;
  readonly shortcuts: Shortcuts;
  readonly snap: Snap;
  readonly store: HalvioStore;
  readonly tray: AppTray;
  readonly updater: DynamicUpdater;
}

/** The life of the app, from the start of its process to its end. */
export class App {
  constructor(
    private readonly electron: Runtime<'app' | 'globalShortcut'>,
    private readonly parts: Parts,
  ) {}

  main(): void {
    const { app } = this.electron;
    const { exit, guard, logger, protocol, rendererMethods, shortcuts, snap } = this.parts;
    app.setAppUserModelId(environment.appId);
    snap.initDesktopName();
    app.on('gpu-info-update', () => logger.debug('Updated GPU status: ', app.getGPUFeatureStatus()));
    app.on('window-all-closed', () => this.onWindowAllClosed());
    app.on('web-contents-created', (_event, page) => {
      guard.guardPage(page);
      exit.askBeforeLeaving(page);
      shortcuts.followPage(page);
    });
    app.on('activate', () => this.onActivate());
    app.on('before-quit', () => exit.onBeforeQuit());
    app.on('will-quit', (event) => this.onWillQuit(event));
    protocol.listenForLinks(() => this.onActivate());
    app.on('render-process-gone', (_event, page, details) =>
      logger.error('Render process crashed:', page.getURL(), details),
    );
    app.on('child-process-gone', (_event, details) =>
      details.type === 'GPU'
        ? logger.error('GPU process gone:', details)
        : logger.warn(`Child process gone (${details.type}):`, details),
    );
    rendererMethods.initRendererMethods();
    app.once('ready', () => this.onReady());
  }

  /** Runs once for each process; a later window needs only `openMainWindow`. */
  private onReady(): void {
    const { app } = this.electron;
    const { logger, permissions, power, protocol, store, tray, updater } = this.parts;
    store.initStore(app.getPath('userData'));
    logger.setLogLevel(store.get('logLevel'));
    logger.debug('Initializing Halvio app');
    logger.debug('App user data path:', app.getPath('userData'));
    logger.debug(app.getName());
    permissions.initPermissionRequestHandler();
    power.initPowerMonitorListeners();
    updater.initUpdateListener();
    tray.initTray(this.openMainWindow());
    protocol.initHalvioProtocolHandler();
  }

  private openMainWindow(): BrowserWindow {
    const { exit, links, menu, opener, screenShare, shortcuts, tray, updater } = this.parts;
    menu.initApplicationMenu();
    const window = opener.initMainWindow();
    links.followDocuments(window.webContents);
    screenShare.followPage(window.webContents);
    shortcuts.followMainWindow(window);
    tray.followWindow(window);
    updater.followWindow(window);
    exit.followWindow(window);
    opener.loadMainWindow(window);
    return window;
  }

  /**
   * Called when the app is started again while it runs and, on macOS, when its icon in the dock is clicked.
   */
  private onActivate(): void {
    const { logger, mainWindow } = this.parts;
    if (mainWindow.current) {
      logger.debug('showing hidden main window');
      mainWindow.show();
    } else if (this.electron.app.isReady()) {
      this.openMainWindow();
    }
  }

  private onWindowAllClosed(): void {
    this.parts.logger.debug('All windows have been closed');
    if (process.platform !== 'darwin') {
      this.electron.app.quit();
    }
  }

  private onWillQuit(event: Event): void {
    if (this.parts.exit.onWillQuit(event)) {
      this.parts.tray.destroy();
      this.electron.globalShortcut.unregisterAll();
    }
  }
}
