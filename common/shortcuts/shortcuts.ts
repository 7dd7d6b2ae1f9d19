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
