import { EventEmitter } from 'node:events';
import type { CDPSession, Page } from 'playwright-core';

import type { Chromium } from './chromium';
import { runDefaultMenu } from './default-menu';
import type { Area, Desk } from '../desk';
import { refuseUse } from '../destroyed';
import type { IpcMain } from './ipc-main';
import { PreventableEvent } from '../preventable-event';
import type { Session } from './session';
import { WebContents } from './web-contents';

/** What the windows of one app share. */
export interface WindowContext {
  readonly desk: Desk<BrowserWindow>;
  readonly chromium: Chromium;
  readonly ipcMain: IpcMain;
  readonly session: Session;
}

export interface WindowOptions extends Partial<Area> {
  readonly title?: string;
  readonly show?: boolean;
  readonly fullscreen?: boolean;
  readonly minWidth?: number;
  readonly minHeight?: number;
  readonly webPreferences?: { readonly preload?: string };
}

/** The modes of a window, with the events for entering and leaving each of them. */
const MODES = {
  maximized: ['maximize', 'unmaximize'],
  minimized: ['minimize', 'restore'],
  fullscreen: ['enter-full-screen', 'leave-full-screen'],
} as const;
type Mode = keyof typeof MODES;

/** Where the browser says that a window is. */
interface FoundPlace {
  readonly windowState?: Mode | 'normal';
  readonly left?: number;
  readonly top?: number;
  readonly width?: number;
  readonly height?: number;
}

/** Members that throw after the window has been closed. */
const GONE_WITH_IT = [
  'webContents',
  'reload',
  'getBounds',
  'getNormalBounds',
  'isVisible',
  'isMaximized',
  'isMinimized',
  'isFullScreen',
  'show',
  'hide',
  'focus',
  'maximize',
  'minimize',
  'restore',
  'setFullScreen',
  'setOverlayIcon',
  'close',
] as const satisfies (keyof BrowserWindow)[];

const LOOK_INTERVAL_MS = 300;

/** A window of the host. Its state changes at once; the browser's window follows. */
export class BrowserWindow extends EventEmitter {
  readonly webContents: WebContents;
  overlay: { readonly image: unknown; readonly description: string } | undefined;
  private bounds: Area;
  /** Its place while it is neither maximized, minimized nor in full screen. */
  private normalBounds: Area;
  private modes: readonly Mode[] = [];
  private visible: boolean;
  private destroyed = false;
  /** The last known state of the browser's window; undefined while it follows a change by the host. */
  private found: string | undefined;
  /** Counts the changes by the host: only the last one tells where the window is. */
  private changes = 0;

  constructor(
    private readonly context: WindowContext,
    private readonly options: WindowOptions = {},
    popup?: Page,
  ) {
    super();
    const { x = 0, y = 0, width = 800, height = 600, show = true, fullscreen } = options;
    this.bounds = { x, y, width, height };
    this.normalBounds = this.bounds;
    this.visible = show;
    const { chromium, desk, ipcMain, session } = context;
    this.webContents = new WebContents(chromium, ipcMain, session, options.webPreferences?.preload, popup);
    desk.add(this, this.webContents);
    this.webContents.once('did-finish-load', () => this.visible || this.emit('ready-to-show'));
    this.webContents.once('destroyed', () => this.forget());
    this.webContents.on('stays', () => desk.emit('window-kept'));
    this.webContents.on('unused-key', (input) => {
      if (desk.menu === undefined) {
        runDefaultMenu(this, input);
      }
    });
    if (fullscreen) {
      this.modes = ['fullscreen'];
    }
    void this.webContents.withPage(async (page) => {
      page.on('popup', (opened) => this.openPopup(opened));
      const timer = setInterval(() => void this.followPerson(), LOOK_INTERVAL_MS);
      this.once('closed', () => clearInterval(timer));
    });
    this.applyBounds();
  }

  loadURL = (url: string) => this.webContents.loadURL(url);
  reload = () => this.webContents.reload();
  isDestroyed = () => this.destroyed;
  getBounds = () => ({ ...this.bounds });
  getNormalBounds = () => ({ ...this.normalBounds });
  isVisible = () => this.visible;
  isMaximized = () => this.modes.includes('maximized');
  isMinimized = () => this.modes.includes('minimized');
  isFullScreen = () => this.modes.includes('fullscreen');
  isFocused = () => this.context.desk.focusedWindow === this;

  setBounds(bounds: Partial<Area>): void {
    const { x, y, width, height } = { ...this.normalBounds, ...bounds };
    const { minWidth = 0, minHeight = 0 } = this.options;
    this.normalBounds = { x, y, width: Math.max(width, minWidth), height: Math.max(height, minHeight) };
    if (this.modes.length === 0) {
      this.take(this.normalBounds);
    }
    this.applyBounds();
  }

  center(): void {
    const { width, height } = this.normalBounds;
    const { workArea } = this.context.desk.displayAt(this.normalBounds);
    this.setBounds({
      x: workArea.x + Math.round((workArea.width - width) / 2),
      y: workArea.y + Math.round((workArea.height - height) / 2),
    });
  }

  show(): void {
    this.appear();
    this.focus();
  }

  hide(): void {
    this.visible = false;
    this.blur();
    this.emit('hide');
  }

  focus(): void {
    if (this.context.desk.focusedWindow !== this) {
      this.context.desk.focusedWindow?.blur();
      this.context.desk.focusedWindow = this;
      this.emit('focus');
    }
    void this.webContents.withPage((page) => page.bringToFront());
  }

  blur(): void {
    if (this.context.desk.focusedWindow === this) {
      this.context.desk.focusedWindow = undefined;
      this.emit('blur');
    }
  }

  /** Shows a hidden window too. */
  maximize(): void {
    this.appear();
    this.setMode('maximized', true);
  }

  unmaximize = () => this.setMode('maximized', false);
  setFullScreen = (isFullScreen: boolean) => this.setMode('fullscreen', isFullScreen);

  /** Does nothing: the messages of Windows don't arrive here. */
  hookWindowMessage = () => undefined;

  /** Only Windows shows a picture over the taskbar button. */
  setOverlayIcon(image: unknown, description: string): void {
    this.overlay = image && process.platform === 'win32' ? { image, description } : undefined;
  }

  /** The host can prevent this, and so can the page. */
  close(): void {
    const event = new PreventableEvent();
    this.emit('close', event);
    if (event.defaultPrevented) {
      this.context.desk.emit('window-kept');
    } else {
      void this.webContents.close();
    }
  }

  destroy(): void {
    void this.webContents.withPage((page) => page.close());
    this.forget();
  }

  minimize(): void {
    this.setMode('minimized', true);
    this.blur();
  }

  restore(): void {
    this.setMode('minimized', false);
    this.focus();
  }

  private appear(): void {
    if (!this.visible) {
      this.visible = true;
      this.emit('show');
    }
  }

  private setMode(mode: Mode, isOn: boolean): void {
    if (this.takeMode(mode, isOn)) {
      this.applyBounds();
    }
  }

  private takeMode(mode: Mode, isOn: boolean): boolean {
    if (this.modes.includes(mode) === isOn) {
      return false;
    }
    this.modes = isOn ? [...this.modes, mode] : this.modes.filter((other) => other !== mode);
    const event = MODES[mode][isOn ? 0 : 1];
    // Windows reports a window that comes back in full screen as entering it.
    const entersAgain = event === 'restore' && process.platform === 'win32' && this.isFullScreen();
    this.emit(entersAgain ? 'enter-full-screen' : event);
    return true;
  }

  private take(bounds: Area): void {
    const before = this.bounds;
    this.bounds = bounds;
    if (this.modes.length === 0) {
      this.normalBounds = bounds;
    }
    if (before.x !== this.bounds.x || before.y !== this.bounds.y) {
      this.emit('move');
    }
    if (before.width !== this.bounds.width || before.height !== this.bounds.height) {
      this.emit('resize');
    }
  }

  private openPopup(page: Page): void {
    const popup = new BrowserWindow(this.context, this.webContents.popupOptions, page);
    if (!this.webContents.popupsOutliveIt) {
      this.once('closed', () => popup.isDestroyed() || popup.destroy());
    }
    this.webContents.emit('did-create-window', popup, { url: page.url() });
  }

  private forget(): void {
    if (!this.destroyed) {
      this.destroyed = true;
      this.blur();
      refuseUse(this, GONE_WITH_IT);
      this.emit('closed');
      this.context.desk.remove(this);
    }
  }

  private applyBounds(): void {
    const { x: left, y: top, width, height } = this.normalBounds;
    const windowState = this.modes.at(-1) ?? 'normal';
    const change = ++this.changes;
    this.found = undefined;
    void this.withWindow(async (devTools) => {
      const { windowId } = await devTools.send('Browser.getWindowForTarget');
      await devTools.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'normal' } });
      await devTools.send('Browser.setWindowBounds', {
        windowId,
        bounds: windowState === 'normal' ? { left, top, width, height } : { windowState },
      });
      const { bounds } = await devTools.send('Browser.getWindowForTarget');
      if (change === this.changes) {
        this.follow(bounds);
      }
    });
  }

  /** Reads the place of the browser's window, because no event tells when a person moves it. */
  private async followPerson(): Promise<void> {
    const answer = await this.withWindow((devTools) => devTools.send('Browser.getWindowForTarget'));
    if (!answer || !this.found || this.found === JSON.stringify(answer.bounds)) {
      return;
    }
    const { windowState = 'normal' } = answer.bounds;
    const mode = this.modes.at(-1);
    if (mode && mode !== windowState) {
      this.takeMode(mode, false);
    }
    if (windowState !== 'normal') {
      this.takeMode(windowState, true);
    }
    this.follow(answer.bounds);
  }

  private follow(found: FoundPlace): void {
    if (!this.destroyed) {
      this.found = JSON.stringify(found);
      const { x, y, width, height } = this.bounds;
      this.take({
        x: found.left ?? x,
        y: found.top ?? y,
        width: found.width ?? width,
        height: found.height ?? height,
      });
    }
  }

  /** Does nothing once the window has been closed. */
  private async withWindow<Result>(use: (devTools: CDPSession) => Promise<Result>): Promise<Result | void> {
    return this.webContents.withPage((_page, devTools) => use(devTools)).catch(() => undefined);
  }
}
