import { BrowserWindow, Menu, NativeImage, Tray, app, nativeImage, nativeTheme } from 'electron';
import { join } from 'node:path';

import type { UnreadCounts } from '@common/desktop/desktop-bridge';

import { ElectronLogger } from '../host/electron-logger';
import { environment } from '../host/environment';
import { hostState } from '../host/host-state';
import { showMainWindow } from '../windows/show-main-window';
import { TaskbarTheme } from './taskbar-theme';
import { badgeIconFile, trayIconFile } from './unread-icons';

const ICONS = join(__dirname, 'assets/icons');
const ICON_SIZE = 16;
const UPDATE_DELAY_MS = 100;

/*
 * GNOME copies a tray item once, when it registers, and may do so before the icon's file is written. An item
 * that comes after the start's rush, and new images later on, get the icon there; a second item never would.
 */
const LINUX_SETTLE_MS = 2000;
const LINUX_CREATE_AT_LATEST_MS = 15_000;
const LINUX_REFRESH_DELAYS_MS = [2000, 5000, 15_000];

const NOTHING_UNREAD: UnreadCounts = { unreadMessages: 0, unreadMentions: 0 };

/** Without a number macOS shows a plain dot, but Linux goes on showing the last number. Windows has no badge. */
function showBadge({ unreadMessages, unreadMentions }: UnreadCounts): void {
  if (process.platform !== 'win32') {
    const isDot = process.platform === 'darwin' && unreadMessages > 0 && !unreadMentions;
    app.setBadgeCount(isDot ? undefined : unreadMentions);
  }
}

/** Shows outside the window what is unread: in the tray, on the taskbar and on the dock. */
export class AppTray {
  private static tray: Tray | undefined;
  private static counts = NOTHING_UNREAD;
  private static updateTimer: NodeJS.Timeout | undefined;
  private static linuxTimers: NodeJS.Timeout[] = [];
  private static readonly taskbar = new TaskbarTheme(() => this.refreshTrayImage());

  static initTray(window: BrowserWindow): void {
    if (process.platform !== 'darwin') {
      nativeTheme.on('updated', () => this.followTheme());
    }
    if (process.platform === 'linux') {
      this.scheduleLinuxTray(window);
    } else {
      this.createTray();
    }
  }

  /** For each new main window. */
  static followWindow(window: BrowserWindow): void {
    // Whoever counted is gone with the former page, and after a log-out nobody counts.
    window.webContents.on('did-navigate', () => this.setUnreadCounts(NOTHING_UNREAD));
    if (process.platform === 'win32') {
      this.taskbar.followWindow(window);
    }
  }

  /** The first change of a burst starts the clock, the last one is shown. */
  static setUnreadCounts(counts: UnreadCounts): void {
    this.counts = counts;
    this.updateTimer ??= setTimeout(() => {
      this.updateTimer = undefined;
      this.showCounts();
    }, UPDATE_DELAY_MS);
  }

  static destroy(): void {
    clearTimeout(this.updateTimer);
    this.linuxTimers.forEach(clearTimeout);
    this.taskbar.stop();
    if (this.tray) {
      ElectronLogger.debug('Destroying tray before quitting');
      this.tray.destroy();
      this.tray = undefined;
    }
  }

  private static createTray(): void {
    this.tray = new Tray(this.trayIcon());
    this.tray.setToolTip('Halvio');
    this.tray.setContextMenu(Menu.buildFromTemplate([{ label: 'Halvio', click: showMainWindow }]));
  }

  private static scheduleLinuxTray(window: BrowserWindow): void {
    const create = (reason: string) => {
      if (!this.tray) {
        ElectronLogger.debug(`Creating Linux tray (${reason})`);
        this.createTray();
        LINUX_REFRESH_DELAYS_MS.forEach((delay) =>
          this.later(delay, () => {
            ElectronLogger.debug(`Re-asserting Linux tray icon (+${delay}ms)`);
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

  private static later(delay: number, run: () => void): void {
    this.linuxTimers.push(setTimeout(run, delay));
  }

  private static followTheme(): void {
    ElectronLogger.debug('Updating tray icon for os theme change (nativeTheme)');
    this.refreshTrayImage();
    if (process.platform === 'win32') {
      this.taskbar.recheck();
    }
  }

  private static refreshTrayImage(): void {
    this.tray?.setImage(this.trayIcon());
  }

  private static showCounts(): void {
    this.refreshTrayImage();
    const badge = badgeIconFile(this.counts);
    hostState.mainWindow?.setOverlayIcon(
      badge ? nativeImage.createFromPath(join(ICONS, 'badge', badge)) : null,
      badge ? 'New messages' : '',
    );
    showBadge(this.counts);
  }

  private static trayIcon(): NativeImage {
    const isDark =
      process.platform === 'win32' ? this.taskbar.isTaskbarDark() : nativeTheme.shouldUseDarkColors;
    const variant = environment.appProtocol === 'halvio' ? 'prod' : 'dev';
    const file = trayIconFile(process.platform, this.counts);
    const path = join(ICONS, 'tray', variant, isDark ? 'dark' : 'light', file);
    const icon = nativeImage.createFromPath(path);
    if (icon.isEmpty()) {
      ElectronLogger.warn('Tray icon image is empty, asset missing or unreadable:', path);
    }
    const resized = icon.resize({ width: ICON_SIZE, height: ICON_SIZE });
    if (process.platform === 'darwin') {
      resized.setTemplateImage(true);
    }
    return resized;
  }
}
