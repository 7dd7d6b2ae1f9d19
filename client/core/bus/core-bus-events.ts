import { SocketMessage } from '../records/socket-message';

/** Reload, reset and catch up: what every store of the client reacts to. */
export const DataBusEvents = {
  RefreshData: 'RefreshData',
  ResetData: 'ResetData',
  BackOnline: 'BackOnline',
} as const;

export const SocketBusEvents = {
  MessageReceived: 'MessageReceived',
  SocketConnected: 'SocketConnected',
  /**
   * Follows the first `SocketConnected` of a session: what was read before it may have changed without an
   * event.
   */
  FirstSocketConnected: 'FirstSocketConnected',
  SocketError: 'SocketError',
} as const;

export const AuthBusEvents = {
  /** The page's first session is valid; what the person may do is still being loaded. */
  SessionAccepted: 'SessionAccepted',
  /** Carries the route to show after the sign-in. */
  TokenReceived: 'TokenReceived',
  ElectronAuthCompleted: 'ElectronAuthCompleted',
  PRAuthCompleted: 'PRAuthCompleted',
  EmbedPopupAuthCompleted: 'EmbedPopupAuthCompleted',
  FailedToAuthenticate: 'FailedToAuthenticate',
  Logout: 'Logout',
} as const;

/**
 * Each right-hand panel closes when this event names another one, so that only one is open (`RightPanel`).
 */
export const RightPanelBusEvents = {
  RightPanelOpened: 'right-panel:opened',
} as const;

declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    RefreshData: void;
    ResetData: void;
    BackOnline: void;
    MessageReceived: SocketMessage;
    SocketConnected: void;
    FirstSocketConnected: void;
    SocketError: void;
    SessionAccepted: void;
    TokenReceived: string;
    ElectronAuthCompleted: void;
    PRAuthCompleted: void;
    EmbedPopupAuthCompleted: void;
    FailedToAuthenticate: void;
    Logout: void;
    'right-panel:opened': string;
  }
}
