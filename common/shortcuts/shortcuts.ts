/** A named command with its keys, in the notation of the desktop's accelerators. */
export interface Shortcut {
  readonly description: string;
  /** The keys that the desktop host uses. */
  readonly keys: string;
  /** The keys in a browser. They also contain Alt, because the browser uses the plain ones itself. */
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

/** Commands of the desktop app's windows that have keys but no entry in a menu. */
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
    // Keys that people know from the runtime's default menu. Only macOS has a menu that replaces it.
    ...(!isMac && {
      // The plus sign is on different keys of different keyboards.
      'zoom-in': ['CmdOrCtrl+Plus', 'CmdOrCtrl+Shift+Plus', 'CmdOrCtrl+='],
      'zoom-out': ['CmdOrCtrl+-'],
      'reset-zoom': ['CmdOrCtrl+0'],
      'toggle-full-screen': ['F11'],
    }),
  };
}

export type ShortcutId = keyof typeof SHORTCUTS;

/** The names of the commands on the client's bus. */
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
