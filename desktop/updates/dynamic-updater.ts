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
  /** Hears of it when the install that is under way fails. */
  private onInstallFailed: (() => void) | undefined;

  constructor(
    private readonly electron: Runtime<'app'>,
    private readonly logger: ElectronLogger,
    private readonly mainWindow: MainWindow,
    /** It reaches for Electron as soon as it is loaded. */
    private readonly loadUpdater: () => Promise<AppUpdater>,
  ) {}

  /** Linux packages are updated by their store, runs from the sources by nobody. */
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

  /** Ends the app and installs what was downloaded. */
  quitAndInstall(forceRunAfter: boolean, onFailed: () => void): void {
    if (!this.updater) {
      return;
    }
    this.onInstallFailed = onFailed;
    // macOS looks only here.
    this.updater.autoRunAppAfterInstall = forceRunAfter;
    try {
      this.updater.quitAndInstall(true, forceRunAfter);
    } catch (error) {
      this.logger.error('Error quitting and installing update', error);
      this.giveUpInstalling();
    }
  }

  /** Tells its page what was downloaded before it listened. */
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
      // Set anew each time, with no cookie left: else an old connection would go on giving its old answer.
      this.updater.setFeedURL({ provider: 'generic', url });
      await this.updater.netSession.clearStorageData({ storages: ['cookies'] });
      this.logger.info('[Updater] Checking for updates', url);
      // A failure arrives as an event.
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

  /** Once for each version, however often it is downloaded. */
  private announce(updater: AppUpdater, version: string): void {
    if (version !== this.pendingAppUpdateVersion) {
      this.pendingAppUpdateVersion = version;
      updater.checkForUpdatesAndNotify().catch(() => undefined);
      this.mainWindow.send('sendUpdateNotification', version);
    }
  }

  /** The same failure doesn't hold the app up again. */
  private giveUpInstalling(): void {
    const tell = this.onInstallFailed;
    if (tell) {
      this.onInstallFailed = undefined;
      this.pendingAppUpdateVersion = undefined;
      tell();
    }
  }
}
