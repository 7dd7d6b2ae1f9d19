import { CallNotice, CallRequest, CallSignal, CallTrack, IceServer } from '@common/calls/call-relay';

export type OutgoingTracks = Readonly<Partial<Record<CallTrack, MediaStreamTrack>>>;

/** What comes from one other session. */
export interface IncomingMedia {
  /** Whether its tracks can be had. */
  readonly isReady: boolean;
  readonly isConnected: boolean;
  incoming(track: CallTrack): MediaStreamTrack | undefined;
  getStats(): Promise<RTCStatsReport>;
}

export interface CallMediaHandlers {
  send(request: CallRequest): void;
  /** Called when the tracks of this session can be had, and when they have been replaced. */
  onReady(sessionId: string): void;
}

/** Carries pictures and sound between the own session and the others. */
export interface CallMedia {
  /** Called when the own session has come, and each time it has come back. */
  enter(ownId: string, others: readonly string[], iceServers: readonly IceServer[]): void;
  /** Called when somebody comes. */
  expect(sessionId: string): void;
  /** Called when somebody has come back. Signals to them may have been lost. */
  renew(sessionId: string): void;
  remove(sessionId: string): void;
  receive(notice: Extract<CallNotice, { type: 'signal' | 'server-signal' }>): void;
  sendTracks(outgoing: OutgoingTracks): void;
  /** Tells how large a picture is wanted. */
  send(sessionId: string, signal: Pick<CallSignal, 'wish'>): void;
  get(sessionId: string): IncomingMedia | undefined;
  /** The sessions whose tracks can be had. */
  sessionIds(): readonly string[];
  /** The figures of what is sent; nothing where each of the others has a connection of its own. */
  getSentStats(): Promise<RTCStatsReport | undefined>;
  close(): void;
}
