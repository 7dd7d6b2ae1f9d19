import type { StandIn } from './runtime';

type PowerEvent = 'suspend' | 'resume' | 'lock-screen' | 'unlock-screen';

/** What a test reads of the desktop and does to it: what a person would see and do outside the pages. */
export function remoteControlOf({ desk, electron }: StandIn) {
  const windows = () => [...desk.windows];
  return {
    state: () => ({
      windows: windows().map((window) => ({
        url: window.webContents.getURL(),
        bounds: window.getBounds(),
        isVisible: window.isVisible(),
        isFocused: window.isFocused(),
        isMaximized: window.isMaximized(),
        isMinimized: window.isMinimized(),
        isFullScreen: window.isFullScreen(),
        zoomLevel: window.webContents.getZoomLevel(),
        overlay: (window.overlay?.image as { source: string } | undefined)?.source,
      })),
      menu: desk.menu?.entries,
      tray: desk.tray && { image: desk.tray.image.source, toolTip: desk.tray.toolTip },
      badge: desk.badge,
      notifications: desk.notifications.map(({ options: { title, body } }) => ({ title, body })),
      openedOutside: desk.openedOutside,
      questions: desk.questions,
      shortcuts: [...desk.shortcuts.keys()],
      sleepBlockers: [...desk.sleepBlockers.values()],
      dictionary: electron.session.defaultSession.dictionary,
    }),
    setBounds: (index: number, bounds: object) => windows()[index]?.setBounds(bounds),
    closeWindow: (index: number) => windows()[index]?.close(),
    minimizeWindow: (index: number) => windows()[index]?.minimize(),
    /** What the main window's spell checker finds wherever a person clicks right from now on. */
    misspell: (misspelledWord: string, ...dictionarySuggestions: string[]) => {
      const [window] = windows();
      if (window) {
        window.webContents.misspelling = { misspelledWord, dictionarySuggestions };
      }
    },
    clickNotification: (index: number) => desk.notifications[index]?.emit('click', {}),
    chooseTrayEntry: (...labels: string[]) => desk.tray?.menu?.choose(...labels),
    chooseMenuEntry: (...labels: string[]) => desk.menu?.choose(...labels),
    pressShortcut: (accelerator: string) => desk.shortcuts.get(accelerator)?.(),
    power: (event: PowerEvent) => electron.powerMonitor.emit(event),
    useDarkColors: (isDark: boolean) => {
      electron.nativeTheme.shouldUseDarkColors = isDark;
      electron.nativeTheme.emit('updated');
    },
    /** Which button the next question is answered with. */
    answerQuestion: (button: string) => {
      desk.answer = button;
    },
    answerSaveDialog: (path: string) => {
      desk.saveTo = path;
    },
    quit: () => electron.app.quit(),
  };
}

export type RemoteControl = ReturnType<typeof remoteControlOf>;

interface Order {
  readonly id: number;
  readonly name: keyof RemoteControl;
  readonly values: readonly unknown[];
}

/** Only the process that started this one can reach it here; they end together. */
export function takeOrders(runtime: StandIn): void {
  const remoteControl = remoteControlOf(runtime);
  // Nobody is left who could answer a page that asks before it closes.
  process.on('disconnect', () => void runtime.electron.app.exit());
  process.on('message', ({ id, name, values }: Order) => {
    const run = remoteControl[name] as (...values: readonly unknown[]) => unknown;
    const result = run(...values);
    process.send?.({ id, result: name === 'state' ? result : undefined });
  });
}
