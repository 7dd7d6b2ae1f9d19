import type { BrowserWindow } from 'electron';
import type { AppUpdater } from 'electron-updater';

import type { ElectronLogger } from '../host/electron-logger';
import { environment } from '../host/environment';
import type { Runtime } from '../host/runtime';
import type { MainWindow } from '../windows/main-window';

const CHECK_INTERVAL_MS = 120_000;
const FRESH_ANSWERS = { 'Cache-Control': 'no-cache', Pragma: 'no-cache', Connection: 'close' };

/** Keeps a packaged app on macOS and Windows up to date. */
export class DynamicUpdater {
  private updater: AppUpdater | undefined;
  private pendingAppUpdateVersion: string | undefined;
  /** Called if the install that is running fails. */
  private onInstallFailed: (() => void) | undefined;

  constructor(
    private readonly electron: Runtime<'app'>,
    private readonly logger: ElectronLogger,
    private readonly mainWindow: MainWindow,
    /** Loads the updater late, because its module needs Electron as soon as it is loaded. */
    private readonly loadUpdater: () => Promise<AppUpdater>,
  ) {}

  /** Linux packages are updated by their store, and an app that isn't packaged isn't updated at all. */
  initUpdateListener(): void {
    if (process.platform === 'linux') {
      this.logger.debug(
        'Skipping auto updater setup for Linux, as updates are managed through the snap store',
      );
    } else if (this.electron.app.isPackaged) {
      void this.createUpdaterAndCheck();
    }
  }

  hasPendingUpdate(): boolean {
    return this.pendingAppUpdateVersion !== undefined;
  }

  /** Ends the app and installs the downloaded update. */
  quitAndInstall(forceRunAfter: boolean, onFailed: () => void): void {
    if (!this.updater) {
      return;
    }
    this.onInstallFailed = onFailed;
    // On macOS only this property decides whether the app starts again.
    this.updater.autoRunAppAfterInstall = forceRunAfter;
    try {
      this.updater.quitAndInstall(true, forceRunAfter);
    } catch (error) {
      this.logger.error('Error quitting and installing update', error);
      this.giveUpInstalling();
    }
  }

  /** Tells a new page about an update that was downloaded before. */
  followWindow({ webContents }: BrowserWindow): void {
    webContents.on('did-finish-load', () => {
      if (this.pendingAppUpdateVersion) {
        this.mainWindow.send('sendUpdateNotification', this.pendingAppUpdateVersion);
      }
    });
  }

  private async createUpdaterAndCheck(): Promise<void> {
    try {
      this.updater ??= this.addEventListeners(await this.loadUpdater());
      const url = `${environment.updateUrl}/${process.platform === 'darwin' ? 'mac' : 'windows'}/updates`;
      // Done before each check, since the cookies of an old connection would keep leading to its old answer.
      this.updater.setFeedURL({ provider: 'generic', url });
      await this.updater.netSession.clearStorageData({ storages: ['cookies'] });
      this.logger.info('[Updater] Checking for updates', url);
      // Failures are reported by an event.
      this.updater.checkForUpdates().catch(() => undefined);
    } catch (error) {
      this.logger.error('Error setting up AppUpdater:', error);
    }
    setTimeout(() => void this.createUpdaterAndCheck(), CHECK_INTERVAL_MS);
  }

  private addEventListeners(updater: AppUpdater): AppUpdater {
    const { logger } = this;
    updater.autoInstallOnAppQuit = false;
    updater.requestHeaders = FRESH_ANSWERS;
    logger.setAppUpdaterLogger(updater);
    updater.on('checking-for-update', () => logger.info('[Updater] Checking for update...'));
    updater.on('update-available', (info) => logger.info('[Updater] Update available:', info));
    updater.on('update-not-available', ({ version }) =>
      logger.info('[Updater] No update available', { latestVersion: version }),
    );
    updater.on('download-progress', (progress) => logger.info('[Updater] Download progress:', progress));
    updater.on('error', (error) => {
      logger.error('[Updater] Error:', error);
      this.giveUpInstalling();
    });
    updater.on('update-downloaded', (info) => {
      logger.info('[Updater] Update downloaded:', info);
      this.announce(updater, info.version);
    });
    return updater;
  }

  /** Announces each version only once, even if it is downloaded again. */
  private announce(updater: AppUpdater, version: string): void {
    if (version !== this.pendingAppUpdateVersion) {
      this.pendingAppUpdateVersion = version;
      updater.checkForUpdatesAndNotify().catch(() => undefined);
      this.mainWindow.send('sendUpdateNotification', version);
    }
  }

  /** Drops the update after a failure, so that it doesn't delay the next end of the app. */
  private giveUpInstalling(): void {
    const tell = this.onInstallFailed;
    if (tell) {
      this.onInstallFailed = undefined;
      this.pendingAppUpdateVersion = undefined;
      tell();
    }
  }
}
