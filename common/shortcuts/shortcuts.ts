/** A named command with its keys, in the notation of the desktop's accelerators. */
export interface Shortcut {
  readonly description: string;
  /** Bound by the desktop host. */
  readonly keys: string;
  /** The same with Alt: the plain ones belong to the browser. */
  readonly browserKeys: string;
}

export const SHORTCUTS = {
  createChannel: {
    description: 'Create a new channel',
    keys: 'CmdOrCtrl+Shift+N',
    browserKeys: 'CmdOrCtrl+Shift+Alt+N',
  },
  createMessage: {
    description: 'Create a new direct message',
    keys: 'CmdOrCtrl+N',
    browserKeys: 'CmdOrCtrl+Alt+N',
  },
  allOrganizations: {
    description: 'View all organizations',
    keys: 'CmdOrCtrl+O',
    browserKeys: 'CmdOrCtrl+Alt+O',
  },
  find: {
    description: 'Search for messages or files',
    keys: 'CmdOrCtrl+F',
    browserKeys: 'CmdOrCtrl+Alt+F',
  },
  goTo: {
    description: 'Go to a specific channel or message',
    keys: 'CmdOrCtrl+G',
    browserKeys: 'CmdOrCtrl+Alt+G',
  },
  documentation: {
    description: 'Open documentation',
    keys: 'CmdOrCtrl+H',
    browserKeys: 'CmdOrCtrl+Alt+H',
  },
  todos: {
    description: 'Toggle the To Dos sidebar',
    keys: 'CmdOrCtrl+T',
    browserKeys: 'CmdOrCtrl+Alt+T',
  },
} as const satisfies Record<string, Shortcut>;

/** What the desktop's windows do at keys that stand in no menu. */
export type WindowCommand =
  | 'go-back'
  | 'go-forward'
  | 'zoom-in'
  | 'zoom-out'
  | 'reset-zoom'
  | 'toggle-full-screen'
  | 'gpu-diagnostics'
  | 'switch-backend'
  | 'developer-tools'
  | 'next-log-level';

export function windowKeys(platform: string): Partial<Record<WindowCommand, readonly string[]>> {
  const isMac = platform === 'darwin';
  return {
    'go-back': [isMac ? 'Command+[' : 'Alt+Left'],
    'go-forward': [isMac ? 'Command+]' : 'Alt+Right'],
    'gpu-diagnostics': ['CmdOrCtrl+Shift+Q'],
    'switch-backend': ['CmdOrCtrl+Shift+T'],
    'developer-tools': ['CmdOrCtrl+Shift+D'],
    'next-log-level': ['CmdOrCtrl+Shift+L'],
    // Those that people know from the runtime's own menu, which only macOS has a replacement for.
    ...(!isMac && {
      // The plus sign lies on another key on each keyboard.
      'zoom-in': ['CmdOrCtrl+Plus', 'CmdOrCtrl+Shift+Plus', 'CmdOrCtrl+='],
      'zoom-out': ['CmdOrCtrl+-'],
      'reset-zoom': ['CmdOrCtrl+0'],
      'toggle-full-screen': ['F11'],
    }),
  };
}

export type ShortcutId = keyof typeof SHORTCUTS;

/** What the commands are called on the client's bus. */
export const GlobalShortcutBusEvents = {
  CreateChannel: 'CreateChannel',
  CreateDM: 'CreateDM',
  AllOrganizations: 'AllOrganizations',
  GoTo: 'GoTo',
  Find: 'Find',
  OpenDocumentation: 'OpenDocumentation',
  Todos: 'Todos',
  MarkAllRead: 'MarkAllRead',
} as const;
export type GlobalShortcutBusEvents = (typeof GlobalShortcutBusEvents)[keyof typeof GlobalShortcutBusEvents];
