import { SHORTCUTS } from '../shortcuts/shortcuts';

/** The commands that menus and keys give. */
export type MenuAction =
  | 'exit'
  | 'create-channel'
  | 'create-dm'
  | 'all-organizations'
  | 'toggle-todos'
  | 'go-to'
  | 'mark-all-read'
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'select-all'
  | 'find'
  | 'reload'
  | 'force-reload'
  | 'minimize'
  | 'maximize'
  | 'open-documentation'
  | 'download-logs'
  | 'set-log-level'
  | 'clear-app-data'
  | 'go-back'
  | 'go-forward';

/** Commands for the focused element, or for the page's own text editing. */
export const EDIT_ACTIONS: readonly MenuAction[] = ['undo', 'redo', 'cut', 'copy', 'paste', 'select-all'];

export interface AppMenuEntry {
  readonly label?: string;
  readonly accelerator?: string;
  readonly action?: MenuAction;
  readonly type?: 'separator' | 'radio';
  /** Sent with the action of a radio entry. */
  readonly value?: string;
  readonly submenu?: readonly AppMenuEntry[];
}

export interface AppMenu {
  readonly label: string;
  readonly submenu: readonly AppMenuEntry[];
}

const separator: AppMenuEntry = { type: 'separator' };

/** The menus of the desktop app: the system's own on macOS, drawn by the client elsewhere. */
export function appMenu(platform: string): readonly AppMenu[] {
  return [
    { label: 'Halvio', submenu: [{ label: 'Quit', accelerator: 'CmdOrCtrl+Q', action: 'exit' }] },
    {
      label: 'File',
      submenu: [
        { label: 'Create Channel', accelerator: SHORTCUTS.createChannel.keys, action: 'create-channel' },
        { label: 'Create Message', accelerator: SHORTCUTS.createMessage.keys, action: 'create-dm' },
        separator,
        {
          label: 'All Organizations',
          accelerator: SHORTCUTS.allOrganizations.keys,
          action: 'all-organizations',
        },
        { label: 'Toggle To Dos', accelerator: SHORTCUTS.todos.keys, action: 'toggle-todos' },
        separator,
        { label: 'Go To', accelerator: SHORTCUTS.goTo.keys, action: 'go-to' },
        separator,
        { label: 'Mark All as Read', accelerator: 'Shift+Esc', action: 'mark-all-read' },
      ],
    },
    {
      label: 'Edit',
      submenu: [
        { label: 'Undo', accelerator: 'CmdOrCtrl+Z', action: 'undo' },
        {
          label: 'Redo',
          accelerator: platform === 'darwin' ? 'CmdOrCtrl+Shift+Z' : 'CmdOrCtrl+Y',
          action: 'redo',
        },
        separator,
        { label: 'Cut', accelerator: 'CmdOrCtrl+X', action: 'cut' },
        { label: 'Copy', accelerator: 'CmdOrCtrl+C', action: 'copy' },
        { label: 'Paste', accelerator: 'CmdOrCtrl+V', action: 'paste' },
        { label: 'Select All', accelerator: 'CmdOrCtrl+A', action: 'select-all' },
        separator,
        { label: 'Search', accelerator: SHORTCUTS.find.keys, action: 'find' },
      ],
    },
    {
      label: 'View',
      submenu: [
        { label: 'Reload', accelerator: 'CmdOrCtrl+R', action: 'reload' },
        { label: 'Force Reload', accelerator: 'CmdOrCtrl+Shift+R', action: 'force-reload' },
      ],
    },
    {
      label: 'Window',
      submenu: [
        { label: 'Minimize', accelerator: 'CmdOrCtrl+M', action: 'minimize' },
        { label: 'Maximize', accelerator: 'CmdOrCtrl+Shift+M', action: 'maximize' },
      ],
    },
    {
      label: 'Help',
      submenu: [
        {
          label: 'Open Documentation',
          accelerator: SHORTCUTS.documentation.keys,
          action: 'open-documentation',
        },
        { label: 'Download Logs', accelerator: 'CmdOrCtrl+L', action: 'download-logs' },
        {
          label: 'Log Level',
          submenu: [
            { label: 'Error', type: 'radio', action: 'set-log-level', value: 'error' },
            { label: 'Warn', type: 'radio', action: 'set-log-level', value: 'warn' },
            { label: 'Info', type: 'radio', action: 'set-log-level', value: 'info' },
            { label: 'Debug', type: 'radio', action: 'set-log-level', value: 'debug' },
          ],
        },
        separator,
        { label: 'Clear App Data', action: 'clear-app-data' },
      ],
    },
  ];
}

/** The entries without the search, and without the separator above it. */
export const withoutSearch = (entries: readonly AppMenuEntry[]): readonly AppMenuEntry[] =>
  entries.filter(({ action }, index) => action !== 'find' && entries[index + 1]?.action !== 'find');
