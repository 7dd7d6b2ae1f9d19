import { app, session } from 'electron';

import type { LogLevel } from '@common/desktop/desktop-bridge';

import { sendToMainPage } from '../bridge/page-events';
import { initRendererMethods } from '../bridge/renderer-methods';
import { initMainWindow, loadMainWindow } from '../windows/main-window';
import { guardPage } from '../windows/page-guard';
import { ElectronLogger } from './electron-logger';
import { environment } from './environment';
import { HalvioStore } from './halvio-store';
import { hostState } from './host-state';
import { initPermissionRequestHandler } from './permissions';

/** The life of the app, from the start of its process to the end. */
export class App {
  static main(): void {
    app.setAppUserModelId(environment.appId);
    app.on('gpu-info-update', () => ElectronLogger.debug('Updated GPU status: ', app.getGPUFeatureStatus()));
    app.on('window-all-closed', () => this.onWindowAllClosed());
    app.on('web-contents-created', (_event, page) => guardPage(page));
    app.on('activate', () => this.onActivate());
    app.on('before-quit', () => this.onBeforeQuit());
    app.on('render-process-gone', (_event, page, details) =>
      ElectronLogger.error('Render process crashed:', page.getURL(), details),
    );
    app.on('child-process-gone', (_event, details) =>
      details.type === 'GPU'
        ? ElectronLogger.error('GPU process gone:', details)
        : ElectronLogger.warn(`Child process gone (${details.type}):`, details),
    );
    initRendererMethods({
      applyLogLevel: (level) => this.applyLogLevel(level),
      clearAppData: () => this.clearAppData(),
      relaunchApp: () => this.relaunchApp(),
    });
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
    this.openMainWindow();
  }

  private static openMainWindow(): void {
    loadMainWindow(initMainWindow());
  }

  /** macOS: a click on the dock icon, or a start while the app runs. */
  private static onActivate(): void {
    if (hostState.mainWindow) {
      ElectronLogger.debug('showing hidden main window');
      hostState.mainWindow.show();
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

  private static onBeforeQuit(): void {
    ElectronLogger.debug('App is attempting to quit');
    hostState.isQuitting = true;
  }

  /** The one way to change the log level, whoever asks: it survives the next start. */
  static applyLogLevel(level: LogLevel): void {
    ElectronLogger.setLogLevel(level);
    HalvioStore.set({ logLevel: level });
    sendToMainPage('changeLogLevel', level);
  }

  static relaunchApp(): void {
    ElectronLogger.debug('Relaunching app');
    if (app.isPackaged) {
      app.relaunch();
      app.quit();
    } else {
      hostState.mainWindow?.reload();
    }
  }

  static async clearAppData(): Promise<void> {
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
