/*
 * What crosses between the desktop host and the pages in its windows.
 */
import type { AppMenu } from '../menu/app-menu';

export type LogLevel = 'debug' | 'info' | 'warn' | 'error';

/** The edit commands that the host runs in a page. */
export const EDIT_ROLES = ['undo', 'redo', 'cut', 'copy', 'paste', 'selectAll'] as const;
export type EditRole = (typeof EDIT_ROLES)[number];

export interface UnreadCounts {
  readonly unreadMessages: number;
  readonly unreadMentions: number;
}

export interface DesktopNotificationRequest {
  readonly id: string;
  readonly title: string;
  readonly message: string;
  /** A `data:` address. */
  readonly iconUrl?: string;
}

export interface ClipboardContents {
  readonly text: string;
  readonly html: string;
  readonly imageDataUrl?: string;
}

export interface HistorySnapshot {
  readonly entries: readonly { readonly url: string; readonly title: string }[];
  readonly activeIndex: number;
}

/** What the spell checker says where a context menu was opened. */
export interface ContextMenuData {
  readonly misspelledWord: string;
  readonly suggestions: readonly string[];
}

export interface ScreenShareSource {
  readonly id: string;
  readonly name: string;
  readonly type: 'Screen' | 'Window';
  readonly thumbnailDataUrl: string;
  readonly appIconDataUrl?: string;
}

/** Whether the host's package lets it use camera and microphone. */
export interface SnapMediaStatus {
  readonly isSnapEnvironment: boolean;
  readonly cameraConnected: boolean;
  readonly audioConnected: boolean;
  readonly snapName?: string;
}

/**
 * A link that arrived before the page could take it, with the name of the event that would have carried it.
 */
export interface QueuedDeepLink {
  readonly channel: 'authenticate' | 'onDeepLink';
  readonly payload: string;
}

/** Subscribes to an event until the page is left. */
type HostEvent<Payload = void> = (callback: (payload: Payload) => void) => void;

/** The global object through which a page talks to the desktop host. */
export interface DesktopBridge {
  /** The operating system, as in `darwin`, `win32`, `linux`. */
  readonly platform: string;
  getMenu(): readonly AppMenu[];

  getAppVersion(): Promise<string>;
  getAppName(): Promise<string>;
  getOSPlatform(): Promise<string>;
  getLogLevel(): Promise<LogLevel>;
  getHistory(): Promise<HistorySnapshot>;
  goToHistoryIndex(index: number): Promise<void>;
  clearHistory(): Promise<void>;
  callStart(): Promise<void>;
  callEnd(): Promise<void>;
  getSnapMediaStatus(): Promise<SnapMediaStatus>;
  readClipboard(): Promise<ClipboardContents>;
  /**
   * The links that have waited for the main window's page; null for any other page. After this call links
   * arrive as events.
   */
  getPendingDeepLinks(): Promise<readonly QueuedDeepLink[] | null>;

  setUnreadCounts(counts: UnreadCounts): void;
  screenShareSourceSelected(sourceId?: string): void;
  quitAndInstall(): void;
  restartApp(): void;
  focusWindow(): void;
  minimize(): void;
  maximize(): void;
  close(): void;
  quit(): void;
  clearAppData(): void;
  performRole(role: EditRole): void;
  logDebug(...values: unknown[]): void;
  logInfo(...values: unknown[]): void;
  logWarn(...values: unknown[]): void;
  logError(...values: unknown[]): void;
  setSearchEnabled(isEnabled: boolean): void;
  downloadLogFile(): void;
  setLogLevel(level: LogLevel): void;
  sendNotification(id: string, title: string, message: string, iconUrl?: string): void;
  replaceMisspelling(suggestion: string): void;
  addToDictionary(word: string): void;
  copyImageAt(x: number, y: number): void;

  /** The query of a sign-in that a browser hands over. */
  readonly authenticate: HostEvent<string>;
  /** Any other link that opens the app, in full. */
  readonly onDeepLink: HostEvent<string>;
  readonly onWindowVisibility: HostEvent<boolean>;
  readonly screenShareSources: HostEvent<readonly ScreenShareSource[]>;
  readonly onMenuAction: HostEvent<string>;
  readonly notificationClicked: HostEvent<string>;
  readonly toggleBlueGreenApi: HostEvent;
  readonly changeLogLevel: HostEvent<LogLevel>;
  /** The version of an update that is ready to install. */
  readonly sendUpdateNotification: HostEvent<string>;
  readonly suspend: HostEvent;
  readonly resume: HostEvent;
  readonly lockScreen: HostEvent;
  readonly unlockScreen: HostEvent;
  readonly createChannel: HostEvent;
  readonly createDM: HostEvent;
  readonly onSnapMediaStatus: HostEvent<SnapMediaStatus>;
  readonly onContextMenuData: HostEvent<ContextMenuData>;
}
