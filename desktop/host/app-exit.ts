import type { BrowserWindow, Event, WebContents } from 'electron';

import { isDeepLink } from '../links/is-deep-link';
import type { DynamicUpdater } from '../updates/dynamic-updater';
import type { MainWindow } from '../windows/main-window';
import type { ElectronLogger } from './electron-logger';
import type { Runtime } from './runtime';

const WAIT = 0;
const STILL_SENDING = {
  type: 'question' as const,
  message: 'Something is still being sent',
  detail: 'If you leave now, it may not arrive.',
  buttons: ['Wait', 'Leave Anyway'],
  defaultId: WAIT,
  cancelId: WAIT,
  noLink: true,
};

/**
 * Ends or restarts the app. Each window is closed first, and its page may ask to stay. A pending update is
 * installed when all windows are closed.
 */
export class AppExit {
  private quitting = false;
  private startsAgain = false;
  private clearsData = false;
  private isInstalling = false;

  constructor(
    private readonly electron: Runtime<'app' | 'BrowserWindow' | 'dialog' | 'session'>,
    private readonly logger: ElectronLogger,
    private readonly mainWindow: MainWindow,
    private readonly updater: DynamicUpdater,
  ) {}

  /** True once the app is ending, when closing the main window no longer just hides it. */
  get isQuitting(): boolean {
    return this.quitting;
  }

  relaunchApp(): void {
    this.logger.debug('Relaunching app');
    if (this.electron.app.isPackaged) {
      this.startsAgain = true;
      this.electron.app.quit();
    } else {
      this.mainWindow.current?.reload();
    }
  }

  /**
   * Clears the data of all pages once they have closed: on their way out they still store something, and a
   * page that stays open needs its data.
   */
  async clearAppData(): Promise<void> {
    if (this.electron.app.isPackaged) {
      this.clearsData = true;
    } else {
      await this.clearStorage();
    }
    this.relaunchApp();
  }

  /** Installs the update and starts the new version. */
  quitAndInstall(): void {
    if (this.updater.hasPendingUpdate()) {
      this.logger.debug('Quitting and installing update');
      this.startsAgain = true;
      this.electron.app.quit();
    }
  }

  onBeforeQuit(): void {
    this.logger.debug('App is attempting to quit');
    this.quitting = true;
  }

  /** Called when all windows are closed. Returns true if the app can end now. */
  onWillQuit(event: Event): boolean {
    if (this.clearsData) {
      this.clearsData = false;
      event.preventDefault();
      void this.clearStorage().then(() => this.electron.app.quit());
      return false;
    }
    if (this.updater.hasPendingUpdate() && !this.isInstalling) {
      this.logger.info('Pending update detected on quit - installing update');
      event.preventDefault();
      this.isInstalling = true;
      // If the update fails, the app still ends or restarts as requested.
      this.updater.quitAndInstall(this.startsAgain, () => {
        this.isInstalling = false;
        setImmediate(() => this.electron.app.quit());
      });
      return false;
    }
    if (this.startsAgain && !this.isInstalling) {
      this.electron.app.relaunch({ args: process.argv.slice(1).filter((value) => !isDeepLink(value)) });
    }
    return true;
  }

  /** Asks the person before a page that has unsaved work is closed or reloaded. */
  askBeforeLeaving(page: WebContents): void {
    page.on('will-prevent-unload', (event) => {
      const window = this.electron.BrowserWindow.fromWebContents(page);
      if (this.ask(window) === WAIT) {
        this.quitting = false;
        this.startsAgain = false;
        this.clearsData = false;
      } else {
        event.preventDefault();
      }
    });
  }

  /** Windows asks each window before it shuts down, which is the chance to install a pending update. */
  followWindow(window: BrowserWindow): void {
    window.on('query-session-end', (event) => {
      if (this.updater.hasPendingUpdate()) {
        this.logger.warn('[Updater] Blocking system shutdown - installing pending update first');
        event.preventDefault();
        this.electron.app.quit();
      }
    });
  }

  private async clearStorage(): Promise<void> {
    this.logger.info('Clearing app data...');
    const { defaultSession } = this.electron.session;
    try {
      await defaultSession.clearStorageData();
      await defaultSession.clearCache();
      this.logger.info('App data cleared, relaunching app...');
    } catch (error) {
      this.logger.error('Failed to clear app data:', error);
      this.electron.dialog.showErrorBox(
        'The app data could not be cleared',
        'Your login may still be saved on this device. Log out, or try again.',
      );
    }
  }

  private ask(window: BrowserWindow | null): number {
    const { dialog } = this.electron;
    return window
      ? dialog.showMessageBoxSync(window, STILL_SENDING)
      : dialog.showMessageBoxSync(STILL_SENDING);
  }
}
