import { CallNotice, CallRequest, CallSignal, CallTrack, IceServer } from '@common/calls/call-relay';

export type OutgoingTracks = Readonly<Partial<Record<CallTrack, MediaStreamTrack>>>;

/** What comes from one other session. */
export interface IncomingMedia {
  /** Its tracks can be had. */
  readonly isReady: boolean;
  readonly isConnected: boolean;
  incoming(track: CallTrack): MediaStreamTrack | undefined;
  getStats(): Promise<RTCStatsReport>;
}

export interface CallMediaHandlers {
  send(request: CallRequest): void;
  /** The tracks of this session can be had from now on, or are others than before. */
  onReady(sessionId: string): void;
}

/** Carries pictures and sound between the own session and the others. */
export interface CallMedia {
  /** Called when the own session has come, and each time it has come back. */
  enter(ownId: string, others: readonly string[], iceServers: readonly IceServer[]): void;
  /** Somebody comes. */
  expect(sessionId: string): void;
  /** Somebody has come back; signals to them may have been lost. */
  renew(sessionId: string): void;
  remove(sessionId: string): void;
  receive(notice: Extract<CallNotice, { type: 'signal' | 'server-signal' }>): void;
  sendTracks(outgoing: OutgoingTracks): void;
  /** Tells how large a picture is wanted. */
  send(sessionId: string, signal: Pick<CallSignal, 'wish'>): void;
  get(sessionId: string): IncomingMedia | undefined;
  /** Those whose tracks can be had. */
  sessionIds(): readonly string[];
  /** Nothing where each of the others has a connection of its own. */
  getSentStats(): Promise<RTCStatsReport | undefined>;
  close(): void;
}
