import type { BrowserWindow, NativeImage, Tray } from 'electron';
import { join } from 'node:path';

import type { UnreadCounts } from '@common/desktop/desktop-bridge';

import type { ElectronLogger } from '../host/electron-logger';
import { environment } from '../host/environment';
import type { Runtime } from '../host/runtime';
import type { MainWindow } from '../windows/main-window';
import { TaskbarTheme } from './taskbar-theme';
import { badgeIconFile, trayIconFile } from './unread-icons';

const ICONS = join(__dirname, 'assets/icons');
const ICON_SIZE = 16;
const UPDATE_DELAY_MS = 100;

/*
 * GNOME copies an icon when it registers, possibly before the file has been written. A tray icon that is
 * created a little later avoids that, and setting its image again repairs it; creating a second one doesn't
 * help.
 */
const LINUX_SETTLE_MS = 2000;
const LINUX_CREATE_AT_LATEST_MS = 15_000;
const LINUX_REFRESH_DELAYS_MS = [2000, 5000, 15_000];

const NOTHING_UNREAD: UnreadCounts = { unreadMessages: 0, unreadMentions: 0 };

/** Shows in the tray, on the taskbar and on the dock that something is unread, with the number of mentions. */
export class AppTray {
  private tray: Tray | undefined;
  private counts = NOTHING_UNREAD;
  private updateTimer: NodeJS.Timeout | undefined;
  private linuxTimers: NodeJS.Timeout[] = [];
  private readonly taskbar: TaskbarTheme;

  constructor(
    private readonly electron: Runtime<'app' | 'Menu' | 'nativeImage' | 'nativeTheme' | 'Tray'>,
    private readonly logger: ElectronLogger,
    private readonly mainWindow: MainWindow,
  ) {
    this.taskbar = new TaskbarTheme(electron, logger, () => this.refreshTrayImage());
  }

  initTray(window: BrowserWindow): void {
    if (process.platform !== 'darwin') {
      this.electron.nativeTheme.on('updated', () => this.followTheme());
    }
    if (process.platform === 'linux') {
      this.scheduleLinuxTray(window);
    } else {
      this.createTray();
    }
  }

  /** Call it for each new main window. */
  followWindow(window: BrowserWindow): void {
    // A new page hasn't counted anything yet, and after a log-out nobody does.
    window.webContents.on('did-navigate', () => this.setUnreadCounts(NOTHING_UNREAD));
    if (process.platform === 'win32') {
      this.taskbar.followWindow(window);
    }
  }

  /** Changes come in bursts: the first one starts a delay, after which the last one is shown. */
  setUnreadCounts(counts: UnreadCounts): void {
    this.counts = counts;
    this.updateTimer ??= setTimeout(() => {
      this.updateTimer = undefined;
      this.showCounts();
    }, UPDATE_DELAY_MS);
  }

  destroy(): void {
    clearTimeout(this.updateTimer);
    this.linuxTimers.forEach(clearTimeout);
    this.taskbar.stop();
    if (this.tray) {
      this.logger.debug('Destroying tray before quitting');
      this.tray.destroy();
      this.tray = undefined;
    }
  }

  private createTray(): void {
    const { Menu, Tray } = this.electron;
    this.tray = new Tray(this.trayIcon());
    this.tray.setToolTip('Halvio');
    const menu = Menu.buildFromTemplate([{ label: 'Halvio', click: () => this.mainWindow.show() }]);
    this.tray.setContextMenu(menu);
  }

  private scheduleLinuxTray(window: BrowserWindow): void {
    const create = (reason: string) => {
      if (!this.tray) {
        this.logger.debug(`Creating Linux tray (${reason})`);
        this.createTray();
        LINUX_REFRESH_DELAYS_MS.forEach((delay) =>
          this.later(delay, () => {
            this.logger.debug(`Re-asserting Linux tray icon (+${delay}ms)`);
            this.refreshTrayImage();
          }),
        );
      }
    };
    window.webContents.once('did-finish-load', () =>
      this.later(LINUX_SETTLE_MS, () => create(`renderer loaded +${LINUX_SETTLE_MS}ms`)),
    );
    this.later(LINUX_CREATE_AT_LATEST_MS, () => create('fallback timeout'));
  }

  private later(delay: number, run: () => void): void {
    this.linuxTimers.push(setTimeout(run, delay));
  }

  private followTheme(): void {
    this.logger.debug('Updating tray icon for os theme change (nativeTheme)');
    this.refreshTrayImage();
    if (process.platform === 'win32') {
      this.taskbar.recheck();
    }
  }

  private refreshTrayImage(): void {
    this.tray?.setImage(this.trayIcon());
  }

  private showCounts(): void {
    this.refreshTrayImage();
    if (process.platform === 'win32') {
      this.showOverlay();
    } else {
      this.showBadge(this.counts);
    }
  }

  /** Draws a picture over the taskbar button on Windows, which has no badges. */
  private showOverlay(): void {
    const file = badgeIconFile(this.counts);
    const icon = file ? this.electron.nativeImage.createFromPath(join(ICONS, 'badge', file)) : null;
    this.mainWindow.current?.setOverlayIcon(icon, icon ? 'New messages' : '');
  }

  /** Without a number macOS shows a dot, while Linux would keep the last number. */
  private showBadge({ unreadMessages, unreadMentions }: UnreadCounts): void {
    const isDot = process.platform === 'darwin' && unreadMessages > 0 && !unreadMentions;
    this.electron.app.setBadgeCount(isDot ? undefined : unreadMentions);
  }

  private trayIcon(): NativeImage {
    const { nativeImage, nativeTheme } = this.electron;
    const isDark =
      process.platform === 'win32' ? this.taskbar.isTaskbarDark() : nativeTheme.shouldUseDarkColors;
    const variant = environment.appProtocol === 'halvio' ? 'prod' : 'dev';
    const file = trayIconFile(process.platform, this.counts);
    const path = join(ICONS, 'tray', variant, isDark ? 'dark' : 'light', file);
    const icon = nativeImage.createFromPath(path);
    if (icon.isEmpty()) {
      this.logger.warn('Tray icon image is empty, asset missing or unreadable:', path);
    }
    const resized = icon.resize({ width: ICON_SIZE, height: ICON_SIZE });
    if (process.platform === 'darwin') {
      resized.setTemplateImage(true);
    }
    return resized;
  }
}
