import type { BrowserWindow, Event, Input, WebContents } from 'electron';

import { AppMenuEntry, EDIT_ACTIONS, appMenu } from '@common/menu/app-menu';
import { WindowCommand, windowKeys } from '@common/shortcuts/shortcuts';

import type { Runtime } from '../host/runtime';
import type { MainWindow } from '../windows/main-window';
import type { DeveloperCommands } from './developer-commands';
import { keysOf, pressedKeys } from './keys';
import type { MenuCommands } from './menu-commands';

type Command = (page: WebContents | undefined) => void;

const ZOOM_STEP = 0.5;
/** Actions whose keys also work in a call's window. */
const OF_EACH_WINDOW: readonly string[] = [
  'exit',
  'zoom-in',
  'zoom-out',
  'reset-zoom',
  'toggle-full-screen',
] satisfies (WindowCommand | AppMenuEntry['action'])[];

/**
 * Handles keys in the app's windows. On macOS the menu handles its own, and the others are registered with
 * the system while the main window has the focus. Wayland doesn't allow that, so on other systems the window
 * checks each key before its page gets it.
 */
export class Shortcuts {
  private readonly commands: Readonly<Record<WindowCommand, Command>> = {
    'go-back': () => this.mainWindow.send('onMenuAction', 'go-back'),
    'go-forward': () => this.mainWindow.send('onMenuAction', 'go-forward'),
    'zoom-in': (page) => page?.setZoomLevel(page.getZoomLevel() + ZOOM_STEP),
    'zoom-out': (page) => page?.setZoomLevel(page.getZoomLevel() - ZOOM_STEP),
    'reset-zoom': (page) => page?.setZoomLevel(0),
    'toggle-full-screen': (page) => this.toggleFullScreen(page),
    'gpu-diagnostics': () => this.developer.openGpuDiagnosticsWindow(),
    'switch-backend': () => this.developer.switchBackend(),
    'developer-tools': () => this.developer.openAllDevTools(),
    'next-log-level': () => this.developer.cycleLogLevel(),
  };
  private readonly ofEachWindow = new Map<string, Command>();
  private readonly ofMainWindow = new Map<string, Command>();

  constructor(
    private readonly electron: Runtime<'BrowserWindow' | 'globalShortcut'>,
    private readonly mainWindow: MainWindow,
    private readonly menu: MenuCommands,
    private readonly developer: DeveloperCommands,
  ) {
    for (const [command, keys] of this.windowKeys()) {
      keys.forEach((accelerator) => this.bind(command, accelerator, this.commands[command]));
    }
    for (const entry of appMenu(process.platform).flatMap(({ submenu }) => submenu)) {
      // These keys belong to the page's own text editing.
      if (entry.action && entry.accelerator && !EDIT_ACTIONS.includes(entry.action)) {
        this.bind(entry.action, entry.accelerator, () => this.runFromMenu(entry));
      }
    }
  }

  followMainWindow(window: BrowserWindow): void {
    if (process.platform === 'darwin') {
      window.on('focus', () => this.initGlobalShortcuts());
      window.on('blur', () => this.electron.globalShortcut.unregisterAll());
    } else {
      this.listen(window.webContents, this.ofMainWindow);
    }
  }

  /** Call it for the page of every window, including the main one. */
  followPage(page: WebContents): void {
    if (process.platform !== 'darwin') {
      this.listen(page, this.ofEachWindow);
    }
  }

  private initGlobalShortcuts(): void {
    const { globalShortcut } = this.electron;
    globalShortcut.unregisterAll();
    for (const [command, keys] of this.windowKeys()) {
      keys.forEach((accelerator) =>
        globalShortcut.register(accelerator, () => this.commands[command](this.mainWindow.page)),
      );
    }
  }

  private windowKeys() {
    return Object.entries(windowKeys(process.platform)) as [WindowCommand, readonly string[]][];
  }

  private bind(name: string, accelerator: string, run: Command): void {
    const keys = OF_EACH_WINDOW.includes(name) ? this.ofEachWindow : this.ofMainWindow;
    keys.set(keysOf(accelerator), run);
  }

  private listen(page: WebContents, commands: ReadonlyMap<string, Command>): void {
    page.on('before-input-event', (event, input) => handleInput(event, input, page, commands));
  }

  /** The page has separate events for these two actions. */
  private runFromMenu(entry: AppMenuEntry): void {
    if (entry.action === 'create-dm') {
      this.mainWindow.send('createDM');
    } else if (entry.action === 'create-channel') {
      this.mainWindow.send('createChannel');
    } else {
      this.menu.run(entry);
    }
  }

  private toggleFullScreen(page: WebContents | undefined): void {
    const window = page && this.electron.BrowserWindow.fromWebContents(page);
    window?.setFullScreen(!window.isFullScreen());
  }
}

/** Ignores repeated events of a key that is held, and keys that compose a character. */
function handleInput(
  event: Event,
  input: Input,
  page: WebContents,
  commands: ReadonlyMap<string, Command>,
): void {
  const run = commands.get(pressedKeys(input));
  if (run && input.type === 'keyDown' && !input.isComposing) {
    event.preventDefault();
    if (!input.isAutoRepeat) {
      run(page);
    }
  }
}
