/**
 * The messages on a call's own web socket. The service relays them between the sessions of one call and
 * names the sender itself. Media runs directly between the browsers, or over a media server, to which only the
 * service speaks.
 */

/**
 * The path of the socket, below the address of the API. Its query has `token` and, when somebody comes back, `session`.
 */
export const CALL_SOCKET_PATH = 'v1/calls/socket';

/** The code with which the socket closes when its token opens no call or has lapsed. A new token helps. */
export const CALL_TOKEN_LAPSED = 4401;

/**
 * The path for declining a call that rings, below the address of the API: a POST of `{ token }` with the call's token.
 */
export const CALL_REJECTION_PATH = 'v1/calls/rejections';

/** How long a session may be without its line before the others are told that it has left. */
export const CALL_RETURN_TIME = 15_000;

/** The longest message. A longer one closes the socket. */
export const LONGEST_CALL_MESSAGE = 256 * 1024;

/** Kinds of calls as the call port knows them; the REST API speaks of `AudioCall` and `VideoCall`. */
export type CallKind = 'audio_call' | 'video_call';

export type CallTrack = 'audio' | 'video' | 'screenShare';

/** The tracks of a session. Each connection has a place for each of them, in this order, from its first offer on. */
export const CALL_TRACKS = ['audio', 'video', 'screenShare'] as const satisfies readonly CallTrack[];

/** What somebody shows as a reaction, as everybody in the call gets it. */
export interface CallReaction {
  readonly type: 'emoji' | 'raise-hand' | 'lower-hand';
  readonly emoji_code?: string;
  readonly custom?: { readonly reaction_id?: string; readonly image_url?: string };
}

/** One session in the call. Name, picture and marks come from the service, not from the browser. */
export interface CallPeer {
  readonly sessionId: string;
  readonly userId: string;
  readonly name: string;
  readonly image?: string;
  readonly custom: { readonly avatarColor?: number; readonly isVisitor?: boolean };
  /** When the session has joined, in milliseconds since 1970. */
  readonly joinedAt: number;
  /** The tracks that this session sends at the moment. */
  readonly tracks: readonly CallTrack[];
}

/** What one browser tells another to set up their connection. */
export interface CallSignal {
  readonly description?: {
    readonly type: 'offer' | 'answer' | 'rollback' | 'pranswer';
    readonly sdp?: string;
  };
  readonly candidate?: {
    readonly candidate?: string;
    readonly sdpMid?: string | null;
    readonly sdpMLineIndex?: number | null;
    readonly usernameFragment?: string | null;
  };
  /** The size in which the receiver shows a picture; 0 by 0 when it isn't on the screen. */
  readonly wish?: {
    readonly track: 'video' | 'screenShare';
    readonly width: number;
    readonly height: number;
  };
}

/** How pictures and sound get from one to the other. Another id means that all connections begin anew. */
export interface MediaPath {
  readonly over: 'browsers' | 'server';
  readonly id: string;
}

/** Each browser has one connection to the media server to send, and one to receive everybody else. */
export type ServerConnection = 'sending' | 'receiving';

/** Where in the receiving connection a track of somebody else arrives. */
export interface ReceivedTrack {
  readonly mid: string;
  readonly sessionId: string;
  readonly track: CallTrack;
}

export interface IceServer {
  readonly urls: string | readonly string[];
  readonly username?: string;
  readonly credential?: string;
}

/**
 * Why the service ends a session's line for good: the call is over, the person may not be in it any more or never
 * might, another socket has taken the session over, or it came back after its time.
 */
export type CallEnding = 'ended' | 'removed' | 'not-allowed' | 'elsewhere' | 'late';

export type CallRequest =
  | { readonly type: 'tracks'; readonly tracks: readonly CallTrack[] }
  /** Over a media server, sessions hear nothing from each other but what size their pictures are wanted in. */
  | { readonly type: 'signal'; readonly to: string; readonly signal: CallSignal }
  /** Begins both connections to the media server anew. What belongs to another round doesn't count any more. */
  | { readonly type: 'server-round'; readonly round: number }
  /** To the media server, which gets one offer for what is sent. Those for what is received are its own. */
  | {
      readonly type: 'server-signal';
      readonly round: number;
      readonly connection: ServerConnection;
      readonly signal: Pick<CallSignal, 'description' | 'candidate'>;
    }
  | { readonly type: 'reaction'; readonly reaction: CallReaction }
  /** Asks that person's sessions to switch their microphone off. Nobody can be unmuted. */
  | { readonly type: 'mute'; readonly userId: string }
  | { readonly type: 'leave' }
  | { readonly type: 'ping' };

export type CallNotice =
  /**
   * The first message on each socket, unless it is `closed`. The peers are all who are in the call, with the
   * receiver's own session. Tell the own tracks after every welcome.
   */
  | {
      readonly type: 'welcome';
      readonly sessionId: string;
      readonly peers: readonly CallPeer[];
      readonly iceServers: readonly IceServer[];
      /** Missing while the media server of this call is away. */
      readonly path?: MediaPath;
    }
  /** The path of this call's media has changed, as in the welcome. */
  | { readonly type: 'path'; readonly path?: MediaPath }
  /** What a later return needs in place of the token that the line was opened with. */
  | { readonly type: 'token'; readonly token: string }
  | { readonly type: 'joined'; readonly peer: CallPeer }
  /** This session has a new line. Signals that were sent to it shortly before may be lost. */
  | { readonly type: 'returned'; readonly sessionId: string }
  | { readonly type: 'left'; readonly sessionId: string }
  | { readonly type: 'tracks'; readonly sessionId: string; readonly tracks: readonly CallTrack[] }
  | { readonly type: 'signal'; readonly from: string; readonly signal: CallSignal }
  /** From the media server. Its offers say what arrives where. */
  | {
      readonly type: 'server-signal';
      readonly round: number;
      readonly connection: ServerConnection;
      readonly description: NonNullable<CallSignal['description']>;
      readonly received?: readonly ReceivedTrack[];
    }
  /** Somebody has reacted. The sender gets this, too. */
  | { readonly type: 'reaction'; readonly sessionId: string; readonly reaction: CallReaction }
  | { readonly type: 'mute' }
  /** The line closes after this, and coming back is no use. */
  | { readonly type: 'closed'; readonly reason: CallEnding }
  | { readonly type: 'pong' };
