import { app } from './app';
import { BrowserWindow } from './browser-window';
import { nativeTheme, powerMonitor, shown } from './native';
import { defaultSession } from './session';

/** What a test reads of the desktop and does to it: what a person would see and do outside the pages. */
export const remoteControl = {
  state: () => ({
    windows: BrowserWindow.getAllWindows().map((window) => ({
      url: window.webContents.getURL(),
      bounds: window.getBounds(),
      isVisible: window.isVisible(),
      isFocused: window.isFocused(),
      isMaximized: window.isMaximized(),
      isMinimized: window.isMinimized(),
      overlay: (window.overlay?.image as { source: string } | undefined)?.source,
    })),
    menu: shown.menu?.entries,
    tray: shown.tray && { image: shown.tray.image.source, toolTip: shown.tray.toolTip },
    badge: app.badge,
    notifications: shown.notifications.map(({ options: { title, body } }) => ({ title, body })),
    openedOutside: shown.openedOutside,
    shortcuts: [...shown.shortcuts.keys()],
    sleepBlockers: [...shown.sleepBlockers.values()],
    dictionary: defaultSession.dictionary,
  }),
  setBounds: (index: number, bounds: object) => BrowserWindow.getAllWindows()[index]?.setBounds(bounds),
  closeWindow: (index: number) => BrowserWindow.getAllWindows()[index]?.close(),
  minimizeWindow: (index: number) => BrowserWindow.getAllWindows()[index]?.minimize(),
  /** What the main window's spell checker finds wherever a person clicks right from now on. */
  misspell: (misspelledWord: string, ...dictionarySuggestions: string[]) => {
    const [window] = BrowserWindow.getAllWindows();
    if (window) {
      window.webContents.misspelling = { misspelledWord, dictionarySuggestions };
    }
  },
  clickNotification: (index: number) => shown.notifications[index]?.emit('click', {}),
  chooseTrayEntry: (...labels: string[]) => shown.tray?.menu?.choose(...labels),
  chooseMenuEntry: (...labels: string[]) => shown.menu?.choose(...labels),
  pressShortcut: (accelerator: string) => shown.shortcuts.get(accelerator)?.(),
  power: (event: 'suspend' | 'resume' | 'lock-screen' | 'unlock-screen') => powerMonitor.emit(event),
  useDarkColors: (isDark: boolean) => {
    nativeTheme.shouldUseDarkColors = isDark;
    nativeTheme.emit('updated');
  },
  answerSaveDialog: (path: string) => {
    shown.saveTo = path;
  },
  quit: () => app.quit(),
};

export type RemoteControl = typeof remoteControl;

interface Order {
  readonly id: number;
  readonly name: keyof RemoteControl;
  readonly values: readonly unknown[];
}

/** Only the process that started this one can reach it here; they end together. */
export function takeOrders(): void {
  // Nobody is left who could answer a page that asks before it closes.
  process.on('disconnect', () => void app.exit());
  process.on('message', ({ id, name, values }: Order) => {
    const run = remoteControl[name] as (...values: readonly unknown[]) => unknown;
    const result = run(...values);
    process.send?.({ id, result: name === 'state' ? result : undefined });
  });
}
