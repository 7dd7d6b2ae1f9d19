import { BrowserWindow, app } from 'electron';
import type { AppUpdater } from 'electron-updater';

import { sendToMainPage } from '../bridge/page-events';
import { ElectronLogger } from '../host/electron-logger';
import { environment } from '../host/environment';
import { hostState } from '../host/host-state';

const CHECK_INTERVAL_MS = 120_000;
const FRESH_ANSWERS = { 'Cache-Control': 'no-cache', Pragma: 'no-cache', Connection: 'close' };

/** Keeps a packaged app on macOS and Windows up to date. */
export class DynamicUpdater {
  private updater: AppUpdater | undefined;
  private pendingAppUpdateVersion: string | undefined;
  /** What the install that is under way leads to. */
  private afterInstall: 'start' | 'end' | undefined;

  /** Linux packages are updated by their store, runs from the sources by nobody. */
  static create(): DynamicUpdater | undefined {
    if (process.platform === 'linux') {
      ElectronLogger.debug(
        'Skipping auto updater setup for Linux, as updates are managed through the snap store',
      );
    }
    return app.isPackaged && ['darwin', 'win32'].includes(process.platform)
      ? new DynamicUpdater()
      : undefined;
  }

  private constructor() {
    void this.checkAgainAndAgain();
  }

  hasPendingUpdate(): boolean {
    return this.pendingAppUpdateVersion !== undefined;
  }

  /** Ends the app and installs what was downloaded. */
  quitAndInstall(forceRunAfter = true): void {
    if (!this.updater) {
      return;
    }
    ElectronLogger.debug('Quitting and installing update');
    hostState.isQuitting = true;
    this.afterInstall = forceRunAfter ? 'start' : 'end';
    // macOS looks only here.
    this.updater.autoRunAppAfterInstall = forceRunAfter;
    try {
      this.updater.quitAndInstall(true, forceRunAfter);
    } catch (error) {
      this.giveUpInstalling();
      ElectronLogger.error('Error quitting and installing update', error);
    }
  }

  followWindow(window: BrowserWindow): void {
    // What was downloaded before the page listened, or told to a former one.
    window.webContents.on('did-finish-load', () => {
      if (this.pendingAppUpdateVersion) {
        sendToMainPage('sendUpdateNotification', this.pendingAppUpdateVersion);
      }
    });
    // Windows asks its windows before it shuts down: a pending update is installed first.
    window.on('query-session-end', (event) => {
      if (this.hasPendingUpdate()) {
        ElectronLogger.warn('[Updater] Blocking system shutdown - installing pending update first');
        event.preventDefault();
        this.quitAndInstall(false);
      }
    });
  }

  private async checkAgainAndAgain(): Promise<void> {
    try {
      this.updater ??= await this.createUpdater();
      const url = `${environment.updateUrl}/${process.platform === 'darwin' ? 'mac' : 'windows'}/updates`;
      // Set anew each time, with no cookie left: else an old connection would go on giving its old answer.
      this.updater.setFeedURL({ provider: 'generic', url });
      await this.updater.netSession.clearStorageData({ storages: ['cookies'] });
      ElectronLogger.info('[Updater] Checking for updates', url);
      // A failure arrives as an event.
      this.updater.checkForUpdates().catch(() => undefined);
    } catch (error) {
      ElectronLogger.error('Error setting up AppUpdater:', error);
    }
    setTimeout(() => void this.checkAgainAndAgain(), CHECK_INTERVAL_MS);
  }

  private async createUpdater(): Promise<AppUpdater> {
    const { autoUpdater: updater } = await import('electron-updater');
    updater.autoInstallOnAppQuit = false;
    updater.requestHeaders = FRESH_ANSWERS;
    ElectronLogger.setAppUpdaterLogger(updater);
    updater.on('checking-for-update', () => ElectronLogger.info('[Updater] Checking for update...'));
    updater.on('update-available', (info) => ElectronLogger.info('[Updater] Update available:', info));
    updater.on('update-not-available', ({ version }) =>
      ElectronLogger.info('[Updater] No update available', { latestVersion: version }),
    );
    updater.on('download-progress', (progress) =>
      ElectronLogger.info('[Updater] Download progress:', progress),
    );
    updater.on('error', (error) => {
      ElectronLogger.error('[Updater] Error:', error);
      this.giveUpInstalling();
    });
    updater.on('update-downloaded', (info) => {
      ElectronLogger.info('[Updater] Update downloaded:', info);
      this.announce(updater, info.version);
    });
    return updater;
  }

  /** Once for each version, however often it is downloaded. */
  private announce(updater: AppUpdater, version: string): void {
    if (version !== this.pendingAppUpdateVersion) {
      this.pendingAppUpdateVersion = version;
      updater.checkForUpdatesAndNotify().catch(() => undefined);
      sendToMainPage('sendUpdateNotification', version);
    }
  }

  /** The app goes on as before, or ends as it was asked to: the same failure doesn't hold it up again. */
  private giveUpInstalling(): void {
    if (!this.afterInstall) {
      return;
    }
    if (this.afterInstall === 'end') {
      setImmediate(() => app.quit());
    }
    this.afterInstall = undefined;
    this.pendingAppUpdateVersion = undefined;
    hostState.isQuitting = false;
  }
}
