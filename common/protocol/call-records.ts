import { TextOf, textEnum } from './text-enum';

export const CallType = textEnum('AudioCall', 'VideoCall');
export type CallType = TextOf<typeof CallType>;

/** What became of one person in a session of a call. */
export const CallParticipantStatus = textEnum('Ringing', 'Active', 'Left', 'Rejected', 'Missed');
export type CallParticipantStatus = TextOf<typeof CallParticipantStatus>;

export interface CallSessionParticipant {
  readonly userId: string;
  readonly participantStatus: CallParticipantStatus;
  /** Whether they were rung into the call by somebody in it. They needn't be members of its chat. */
  readonly isInvitee?: boolean;
}

/** One talk: from the first who comes to the last who leaves. */
export interface CallSession {
  readonly id: string;
  readonly halvioCallId: string;
  readonly currentParticipantCount: number;
  readonly peakParticipants?: number;
  readonly participants?: readonly CallSessionParticipant[];
  readonly startedDateTime?: string;
  readonly endedDateTime?: string | null;
  readonly orgId?: string;
}

/** The token of a call, as the service gives it. */
export interface CallTokenRecord {
  readonly token: string;
  readonly callId: string;
}

export interface CallRecord {
  readonly id: string;
  readonly callType: CallType;
}

/** A picture to put behind somebody in a call: their own one, or one of the org's. */
export interface CallBackground {
  readonly id: string;
  readonly name: string;
}

/** The types of the socket messages about calls. */
export const CallSocketEvent = {
  HalvioCallStarted: 'HalvioCallStarted',
  HalvioCallEnded: 'HalvioCallEnded',
  HalvioCallRinging: 'HalvioCallRinging',
  HalvioCallAnswered: 'HalvioCallAnswered',
  HalvioCallRejected: 'HalvioCallRejected',
  HalvioCallMissed: 'HalvioCallMissed',
  HalvioCallRingingStopped: 'HalvioCallStoppedRinging',
  HalvioCallSessionUpdated: 'HalvioCallSessionUpdated',
} as const;
export type CallSocketEvent = TextOf<typeof CallSocketEvent>;

interface CallReference {
  readonly callId: string;
  readonly channelId?: string;
  /** Calls of call rooms belong to no chat. */
  readonly callRoomId?: string;
}

interface CallSocketFields {
  HalvioCallStarted: CallReference & { readonly callSessionId: string };
  HalvioCallEnded: CallReference;
  HalvioCallRinging: CallReference & {
    readonly orgId: string;
    readonly callerUserId: string;
    readonly isInvite?: boolean;
    readonly invitedByUserId?: string;
    readonly participantCount?: number;
  };
  HalvioCallAnswered: CallReference & { readonly userId: string };
  HalvioCallRejected: CallReference & { readonly userId: string };
  HalvioCallMissed: CallReference & { readonly userId: string };
  HalvioCallStoppedRinging: CallReference;
  HalvioCallSessionUpdated: CallReference &
    Omit<CallSession, 'id' | 'halvioCallId'> & { readonly callSessionId: string };
}

/** One socket message about a call, told apart by its `type`. */
export type CallSocketMessage = {
  [Type in keyof CallSocketFields]: { readonly type: Type } & CallSocketFields[Type];
}[keyof CallSocketFields];
