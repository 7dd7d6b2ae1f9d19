import { BrowserWindow, Event, app, globalShortcut, session } from 'electron';

import type { LogLevel } from '@common/desktop/desktop-bridge';

import { sendToMainPage } from '../bridge/page-events';
import { initRendererMethods } from '../bridge/renderer-methods';
import { followDocuments } from '../links/deep-link-queue';
import { initHalvioProtocolHandler, isDeepLink, listenForLinks } from '../links/protocol-handler';
import { initApplicationMenu } from '../menu/application-menu';
import { bindShortcuts } from '../menu/shortcuts';
import { initPowerMonitorListeners } from '../power/power-events';
import { AppTray } from '../tray/app-tray';
import { DynamicUpdater } from '../updates/dynamic-updater';
import { initMainWindow, loadMainWindow } from '../windows/main-window';
import { guardPage } from '../windows/page-guard';
import { showMainWindow } from '../windows/show-main-window';
import type { AppControl } from './app-control';
import { ElectronLogger } from './electron-logger';
import { environment } from './environment';
import { HalvioStore } from './halvio-store';
import { hostState } from './host-state';
import { initPermissionRequestHandler } from './permissions';

/** The life of the app, from the start of its process to the end. */
export class App {
  private static halvioUpdater: DynamicUpdater | undefined;
  private static readonly control: AppControl = {
    applyLogLevel: (level) => this.applyLogLevel(level),
    clearAppData: () => this.clearAppData(),
    relaunchApp: () => this.relaunchApp(),
  };

  static main(): void {
    app.setAppUserModelId(environment.appId);
    app.on('gpu-info-update', () => ElectronLogger.debug('Updated GPU status: ', app.getGPUFeatureStatus()));
    app.on('window-all-closed', () => this.onWindowAllClosed());
    app.on('web-contents-created', (_event, page) => guardPage(page));
    app.on('activate', () => this.onActivate());
    app.on('before-quit', (event) => this.onBeforeQuit(event));
    app.on('will-quit', () => this.onWillQuit());
    listenForLinks(() => this.onActivate());
    app.on('render-process-gone', (_event, page, details) =>
      ElectronLogger.error('Render process crashed:', page.getURL(), details),
    );
    app.on('child-process-gone', (_event, details) =>
      details.type === 'GPU'
        ? ElectronLogger.error('GPU process gone:', details)
        : ElectronLogger.warn(`Child process gone (${details.type}):`, details),
    );
    initRendererMethods({ ...this.control, quitAndInstall: () => this.halvioUpdater?.quitAndInstall() });
    app.once('ready', () => this.onReady());
  }

  /** Once for each process; a later window needs only `openMainWindow`. */
  private static onReady(): void {
    HalvioStore.initStore(app.getPath('userData'));
    ElectronLogger.setLogLevel(HalvioStore.get('logLevel'));
    ElectronLogger.debug('Initializing Halvio app');
    ElectronLogger.debug('App user data path:', app.getPath('userData'));
    ElectronLogger.debug(app.getName());
    initPermissionRequestHandler();
    initPowerMonitorListeners();
    this.halvioUpdater = DynamicUpdater.create();
    AppTray.initTray(this.openMainWindow());
    initHalvioProtocolHandler();
  }

  private static openMainWindow(): BrowserWindow {
    const window = initMainWindow();
    followDocuments(window.webContents);
    initApplicationMenu(this.control);
    bindShortcuts(window, this.control);
    AppTray.followWindow(window);
    this.halvioUpdater?.followWindow(window);
    loadMainWindow(window);
    return window;
  }

  /** A start while the app runs; on macOS also a click on its icon in the dock. */
  private static onActivate(): void {
    if (hostState.mainWindow) {
      ElectronLogger.debug('showing hidden main window');
      showMainWindow();
    } else if (app.isReady()) {
      this.openMainWindow();
    }
  }

  private static onWindowAllClosed(): void {
    ElectronLogger.debug('All windows have been closed');
    if (process.platform !== 'darwin') {
      app.quit();
    }
  }

  private static onBeforeQuit(event: Event): void {
    ElectronLogger.debug('App is attempting to quit');
    if (this.halvioUpdater?.hasPendingUpdate() && !hostState.isQuitting) {
      ElectronLogger.info('Pending update detected on quit - installing update');
      event.preventDefault();
      this.halvioUpdater.quitAndInstall(false);
      return;
    }
    hostState.isQuitting = true;
  }

  private static onWillQuit(): void {
    AppTray.destroy();
    globalShortcut.unregisterAll();
  }

  /** The one way to change the log level, whoever asks: it survives the next start. */
  private static applyLogLevel(level: LogLevel): void {
    ElectronLogger.setLogLevel(level);
    HalvioStore.set({ logLevel: level });
    sendToMainPage('changeLogLevel', level);
    initApplicationMenu(this.control);
  }

  private static relaunchApp(): void {
    ElectronLogger.debug('Relaunching app');
    if (!app.isPackaged) {
      hostState.mainWindow?.reload();
    } else if (this.halvioUpdater?.hasPendingUpdate()) {
      // The installer starts the app again: two of them would be in each other's way.
      this.halvioUpdater.quitAndInstall();
    } else {
      app.relaunch({ args: process.argv.slice(1).filter((value) => !isDeepLink(value)) });
      app.quit();
    }
  }

  private static async clearAppData(): Promise<void> {
    ElectronLogger.info('Clearing app data...');
    try {
      await session.defaultSession.clearStorageData();
      await session.defaultSession.clearCache();
    } catch (error) {
      ElectronLogger.error('Failed to clear app data:', error);
      return;
    }
    ElectronLogger.info('App data cleared, relaunching app...');
    this.relaunchApp();
  }
}
