import { SocketMessage } from '@common/protocol/socket-message';

/** Reload, reset and catch up: what every store of the client reacts to. */
export const DataBusEvents = {
  RefreshData: 'RefreshData',
  ResetData: 'ResetData',
  BackOnline: 'BackOnline',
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
  /** Comes before `Logout` when the person has chosen it, while they are still known. */
  LeavingForGood: 'LeavingForGood',
} as const;

declare module '@client/core/bus/service-bus' {
  interface BusEvents {
    RefreshData: void;
    ResetData: void;
    BackOnline: void;
    MessageReceived: SocketMessage;
    SocketConnected: void;
    /**
     * Follows the first `SocketConnected` of a session: what was read before it may have changed without an
     * event.
     */
    FirstSocketConnected: void;
    SocketError: void;
    SessionAccepted: void;
    TokenReceived: string;
    ElectronAuthCompleted: void;
    PRAuthCompleted: void;
    EmbedPopupAuthCompleted: void;
    FailedToAuthenticate: void;
    Logout: void;
    LeavingForGood: void;
    /** The person may no longer visit the connected org at which they are looking. */
    VisitEnded: void;
    /** Each right-hand panel closes when this names another one, so that only one is open (`RightPanel`). */
    'right-panel:opened': string;
  }
}
