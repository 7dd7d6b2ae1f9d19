import { EventEmitter } from 'node:events';

import { App } from './app';
import { BrowserWindow, WindowContext, WindowOptions } from './windows/browser-window';
import { Chromium } from './windows/chromium';
import { Clipboard } from './native/clipboard';
import type { CommandLine } from './command-line';
import { Desk } from './desk';
import { DesktopCapturer } from './media/desktop-capturer';
import { Dialog } from './native/dialog';
import { IpcMain } from './windows/ipc-main';
import { Menu } from './native/menu';
import { NativeImage } from './native/native-image';
import { Notification, NotificationOptions } from './native/notification';
import { Session } from './windows/session';
import { Shell } from './native/shell';
import { Tray } from './native/tray';

export type StandIn = ReturnType<typeof createRuntime>;

/** Creates a runtime with a desktop of its own. The host gets `electron` as that module. */
export function createRuntime(
  commandLine: CommandLine,
  end: (code: number) => void,
  chromium = new Chromium(),
) {
  const desk = new Desk<BrowserWindow>();
  const defaultSession = new Session(chromium);
  const ipcMain = new IpcMain();
  const app = new App(commandLine, desk, chromium, end);
  const nativeTheme = Object.assign(new EventEmitter(), { shouldUseDarkColors: false });
  const powerMonitor = new EventEmitter();
  const electron = {
    app,
    BrowserWindow: windowsOf({ desk, chromium, ipcMain, session: defaultSession }),
    clipboard: new Clipboard(chromium),
    desktopCapturer: new DesktopCapturer(desk),
    dialog: new Dialog(desk, chromium, app.getPath('home')),
    globalShortcut: {
      register: (accelerator: string, run: () => void) => !!desk.shortcuts.set(accelerator, run),
      isRegistered: (accelerator: string) => desk.shortcuts.has(accelerator),
      unregisterAll: () => desk.shortcuts.clear(),
    },
    ipcMain,
    Menu: {
      buildFromTemplate: Menu.buildFromTemplate,
      setApplicationMenu: (menu: Menu | null) => (desk.menu = menu),
    },
    nativeImage: NativeImage,
    nativeTheme,
    Notification: class extends Notification {
      constructor(options: NotificationOptions) {
        super(desk, chromium, options);
      }
    },
    powerMonitor,
    powerSaveBlocker: {
      start: (type: string) => {
        const id = Math.max(0, ...desk.sleepBlockers.keys()) + 1;
        desk.sleepBlockers.set(id, type);
        return id;
      },
      stop: (id: number) => desk.sleepBlockers.delete(id),
      isStarted: (id: number) => desk.sleepBlockers.has(id),
    },
    screen: {
      getAllDisplays: () => desk.displays,
      getPrimaryDisplay: () => desk.displays[0],
    },
    session: { defaultSession, fromPartition: () => new Session(chromium) },
    shell: new Shell(desk, chromium),
    Tray: class extends Tray {
      constructor(image: NativeImage) {
        super(desk, image);
      }
    },
  };
  return { desk, electron };
}

function windowsOf(context: WindowContext) {
  return class extends BrowserWindow {
    static getAllWindows = () => [...context.desk.windows];
    static getFocusedWindow = () => context.desk.focusedWindow ?? null;
    static fromWebContents = (contents: unknown) =>
      this.getAllWindows().find(({ webContents }) => webContents === contents) ?? null;

    constructor(options: WindowOptions) {
      super(context, options);
    }
  };
}
