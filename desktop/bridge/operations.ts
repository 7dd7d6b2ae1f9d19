import type { DesktopBridge } from '@common/desktop/desktop-bridge';

type Kind = 'request' | 'command' | 'event';

/** Everything that host and pages send each other, by name. Requests get an answer, commands don't. */
export const OPERATIONS = {
  getAppVersion: 'request',
  getAppName: 'request',
  getOSPlatform: 'request',
  getLogLevel: 'request',
  getHistory: 'request',
  goToHistoryIndex: 'request',
  clearHistory: 'request',
  callStart: 'request',
  callEnd: 'request',
  getSnapMediaStatus: 'request',
  readClipboard: 'request',
  getPendingDeepLinks: 'request',

  setUnreadCounts: 'command',
  screenShareSourceSelected: 'command',
  quitAndInstall: 'command',
  restartApp: 'command',
  focusWindow: 'command',
  minimize: 'command',
  maximize: 'command',
  close: 'command',
  quit: 'command',
  clearAppData: 'command',
  performRole: 'command',
  logDebug: 'command',
  logInfo: 'command',
  logWarn: 'command',
  logError: 'command',
  setSearchEnabled: 'command',
  downloadLogFile: 'command',
  setLogLevel: 'command',
  sendNotification: 'command',
  replaceMisspelling: 'command',
  addToDictionary: 'command',
  copyImageAt: 'command',

  authenticate: 'event',
  onDeepLink: 'event',
  onWindowVisibility: 'event',
  screenShareSources: 'event',
  onMenuAction: 'event',
  notificationClicked: 'event',
  toggleBlueGreenApi: 'event',
  changeLogLevel: 'event',
  sendUpdateNotification: 'event',
  suspend: 'event',
  resume: 'event',
  lockScreen: 'event',
  unlockScreen: 'event',
  createChannel: 'event',
  createDM: 'event',
  onSnapMediaStatus: 'event',
  onContextMenuData: 'event',
} as const satisfies Record<Exclude<keyof DesktopBridge, 'platform' | 'getMenu'>, Kind>;

type Operations = typeof OPERATIONS;
type NamesOf<Wanted extends Kind> = {
  [Name in keyof Operations]: Operations[Name] extends Wanted ? Name : never;
}[keyof Operations];

export type RequestName = NamesOf<'request'>;
export type CommandName = NamesOf<'command'>;
export type EventName = NamesOf<'event'>;

/** The value that an event carries, if any. */
export type EventPayload<Name extends EventName> = Parameters<Parameters<DesktopBridge[Name]>[0]>;
