import { CallEnding, CallKind, CallReaction, CallTrack } from '@common/calls/call-relay';
import { Observable } from 'rxjs';

/**
 * All that the client knows of what carries a call. Everything above works with these interfaces only, so that
 * media can run between the browsers or over a server. They hold observables and callbacks and no signals, since
 * a popped-out call works with the very objects of the main window. Observables give their present value at once.
 */
export interface CallPort {
  connect(options: CallConnectOptions): CallClient;
}

export interface CallConnectOptions {
  /** Opens exactly one call, for one person. */
  readonly token: string;
  /** Gets a new token when the old one has lapsed. */
  readonly tokenProvider?: () => Promise<string>;
  readonly user: { readonly id: string; readonly name?: string };
}

/** One person's connection to the call service. */
export interface CallClient {
  call(type: CallKind, id: string): Call;
  /** Leaves its call and closes all lines. */
  disconnect(): Promise<void>;
}

export interface Call {
  readonly id: string;
  readonly type: CallKind;
  /** Known once joined. */
  readonly sessionId: string | undefined;
  /** Why the service has ended the own session, if it has done so. */
  readonly ending: CallEnding | undefined;

  /** Resolves once in the call, rejects if that fails. */
  join(): Promise<void>;
  /** Ends the own tracks and lines in any case; rejects afterwards if the service couldn't be told. */
  leave(): Promise<void>;
  /** Declines a call that rings, without joining it. */
  reject(): Promise<void>;

  readonly state: CallStreams;
  readonly camera: CallCamera;
  readonly microphone: CallInput;
  readonly screenShare: CallScreenShare;
  readonly speaker: CallSpeaker;

  /** Asks that person's browser to mute; unmuting is up to them. */
  muteUser(userId: string): Promise<void>;
  sendReaction(reaction: CallReaction): Promise<void>;
  /** Forgets the reaction that this participant shows, here only. */
  resetReaction(sessionId: string): void;
  /** Puts this participant in front for this person only. */
  pin(sessionId: string): void;
  unpin(sessionId: string): void;

  /** What the browser measures on the way to and from a session; nothing if there is none. */
  getStats(sessionId: string): Promise<RTCStatsReport | undefined>;

  /** Returns what stops listening. */
  on(event: CallEventType, handler: (event: CallEvent) => void): () => void;

  /** Plays the picture of a session in the element until the returned function is called. */
  bindVideoElement(
    element: HTMLVideoElement,
    sessionId: string,
    track: 'videoTrack' | 'screenShareTrack',
  ): (() => void) | undefined;
  /** Plays a session's voice in the element until the returned function is called; nothing if it has none. */
  bindAudioElement(element: HTMLAudioElement, sessionId: string): (() => void) | undefined;

  /** Switching it on again forgets all preferred sizes. */
  setIncomingVideoEnabled(enabled: boolean): void;
  /**
   * Sets the size in which the pictures of these sessions are sent; without a size, the senders decide. Without
   * sessions it holds for all.
   */
  setPreferredIncomingVideoDimensions(
    size: { readonly width: number; readonly height: number } | undefined,
    sessionIds?: readonly string[],
  ): void;
}

export type CallEventType = 'call.session_participant_joined' | 'call.session_participant_left';

export interface CallEvent {
  readonly type: CallEventType;
  readonly participant: CallParticipant;
}

export interface CallStreams {
  /** In the order in which they came. A participant that changes is a new object. */
  readonly participants$: Observable<readonly CallParticipant[]>;
  readonly dominantSpeaker$: Observable<CallParticipant | undefined>;
  readonly connection$: Observable<CallConnectionState>;
}

/**
 * `lost` is for good: joining has failed, the own session couldn't come back in time, or the service has ended it.
 * The devices are off by then; what remains is to leave.
 */
export type CallConnectionState = 'idle' | 'joining' | 'joined' | 'reconnecting' | 'lost' | 'left';

export interface CallParticipant {
  readonly sessionId: string;
  readonly userId: string;
  readonly name: string;
  readonly image?: string;
  readonly isLocalParticipant: boolean;
  readonly joinedAt?: { readonly seconds: number; readonly nanos: number };
  readonly publishedTracks: readonly CallTrack[];
  /** The tracks that are published but don't arrive at the moment. */
  readonly pausedTracks: readonly CallTrack[];
  readonly pin?: { readonly isLocalPin: boolean; readonly pinnedAt: number };
  readonly reaction?: CallReaction;
  /** From 0 to 1. */
  readonly audioLevel: number;
  readonly isSpeaking: boolean;
  readonly connectionQuality: 'unknown' | 'poor' | 'good' | 'excellent';
  readonly custom: { readonly avatarColor?: number; readonly isVisitor?: boolean };
}

export type CallDeviceStatus = 'enabled' | 'disabled';

/** A camera or a microphone. */
export interface CallInput {
  readonly status$: Observable<CallDeviceStatus>;
  readonly mediaStream$: Observable<MediaStream | undefined>;
  readonly devices$: Observable<readonly MediaDeviceInfo[]>;
  /** The id of the device in use; empty for the browser's own choice. */
  readonly selectedDevice$: Observable<string>;
  /** Rejects with the browser's error if the device can't be had. */
  enable(): Promise<void>;
  disable(): Promise<void>;
  toggle(): Promise<void>;
  select(deviceId: string): Promise<void>;
  setDefaultConstraints(constraints: MediaTrackConstraints): void;
}

export interface CallCamera extends CallInput {
  /**
   * Changes each picture before anybody gets it, from now on. A camera that is on pauses meanwhile, and goes on
   * unless the filter can't start. Then this rejects, and so does switching the camera on.
   */
  setFilter(filter: CameraFilter | undefined): Promise<void>;
}

/** Why a camera can't be switched on: its filter doesn't work. Whoever has set the filter tells the person. */
export class CameraFilterError extends Error {}

/** Changes the pictures of a camera. Nothing is sent until it resolves. */
export type CameraFilter = (input: MediaStream) => Promise<FilteredPicture>;

export interface FilteredPicture {
  readonly stream: MediaStream;
  stop(): void;
}

export interface CallScreenShare {
  readonly status$: Observable<CallDeviceStatus>;
  readonly mediaStream$: Observable<MediaStream | undefined>;
  enable(): Promise<void>;
  disable(): Promise<void>;
  setAudioEnabled(enabled: boolean): void;
  setDefaultConstraints(constraints: MediaTrackConstraints): void;
}

export interface CallSpeaker {
  readonly devices$: Observable<readonly MediaDeviceInfo[]>;
  readonly selectedDevice$: Observable<string>;
  select(deviceId: string): void;
}
