import type { StandIn } from './runtime';

type PowerEvent = 'suspend' | 'resume' | 'lock-screen' | 'unlock-screen';

/** Everything that a test can see and do outside of the pages. */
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
    /** From now on, right clicks in the main window find this misspelled word. */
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
    /** Sets the button that is pressed in the next question. */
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

/** Takes orders from the process that has started this one, and ends together with it. */
export function takeOrders(runtime: StandIn): void {
  const remoteControl = remoteControlOf(runtime);
  // The app ends at once, because nobody could answer a page that asks before it closes.
  process.on('disconnect', () => void runtime.electron.app.exit());
  process.on('message', ({ id, name, values }: Order) => {
    const run = remoteControl[name] as (...values: readonly unknown[]) => unknown;
    const result = run(...values);
    process.send?.({ id, result: name === 'state' ? result : undefined });
  });
}
