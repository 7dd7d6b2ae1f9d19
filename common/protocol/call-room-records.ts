import { NamedAudienceMember } from './audience-records';
import { CallSessionParticipant, CallType } from './call-records';
import { TextOf, textEnum } from './text-enum';

export const CallRoomAudienceType = textEnum('Org', 'Restricted');
export type CallRoomAudienceType = TextOf<typeof CallRoomAudienceType>;

/** Who may join a call room: everybody in the org, or those who belong to something on the lists. */
export interface CallRoomAudience {
  readonly audienceType: CallRoomAudienceType;
  readonly spaceIds?: readonly string[];
  readonly channelIds?: readonly string[];
  readonly userGroupIds?: readonly string[];
  readonly userIds?: readonly string[];
}

/** The call that runs in a room at the moment. */
export interface ActiveRoomCall {
  /** The number of people in the call, with visitors, whom the session doesn't list. */
  readonly currentParticipantCount: number;
  readonly startedDateTime: string;
  readonly latestCallSessionId: string;
  readonly latestCallSession?: {
    readonly id: string;
    readonly participants?: readonly CallSessionParticipant[];
  };
}

/** A standing link to calls. */
export interface CallRoom {
  readonly id: string;
  readonly name?: string | null;
  readonly callType: CallType;
  /** Only people who may change the room get it. */
  readonly audience?: CallRoomAudience;
  readonly audienceEntries?: readonly NamedAudienceMember[];
  /** How many members of the audience the reader may not see. */
  readonly hiddenAudienceEntryCount?: number;
  /** Whether people without an account may ask to join. */
  readonly allowVisitors?: boolean;
  readonly createdByUserId: string;
  readonly createdDateTime: string;
  readonly revokedDateTime?: string;
  readonly canManage: boolean;
  readonly joinUrl?: string;
  readonly activeCall?: ActiveRoomCall;
}

export interface NewCallRoom {
  readonly name?: string;
  readonly callType: CallType;
  readonly audience: CallRoomAudience;
  readonly allowVisitors?: boolean;
}

/** A merge patch: a `null` name clears it. */
export type CallRoomPatch = Partial<Omit<NewCallRoom, 'name'> & { readonly name: string | null }>;

/** What anybody with a room's link may know. */
export interface CallRoomOrg {
  readonly orgId: string;
  readonly orgName?: string;
  readonly allowVisitors: boolean;
}

/** The way into a room's call, as the service gives it. */
export interface CallRoomEntrance {
  readonly token: string;
  readonly callId: string;
  readonly callType: CallType;
}

/** The state of a visitor's request to join. */
export const VisitorOutcome = textEnum('Pending', 'Admitted', 'Declined', 'Expired', 'Canceled', 'Removed');
export type VisitorOutcome = TextOf<typeof VisitorOutcome>;

export interface VisitorRegistration {
  readonly visitorUserId: string;
  /** The visitor's token. It is good for their requests in this room, and for nothing else. */
  readonly token: string;
}

/** A visitor who waits, as people in the call read it. */
export interface VisitorRequest {
  readonly requestId: string;
  readonly displayName?: string;
  readonly expiresAt: string;
}

/** A request to join, as the visitor reads it. Once they are let in, it brings the call's token. */
export interface VisitorRequestStatus extends Partial<CallRoomEntrance> {
  /** `Ended`: somebody has let them in, but that call is over. */
  readonly status: VisitorOutcome | 'Ended';
  readonly streamUserId?: string;
  /** The visitor's next token, in place of the last one. */
  readonly visitorToken?: string;
}

interface RoomReference {
  readonly callRoom: { readonly id: string; readonly orgId: string };
}

interface CallRoomSocketFields {
  CallRoomCreated: RoomReference;
  CallRoomUpdated: RoomReference;
  CallRoomRevoked: RoomReference;
  CallRoomAccessRemoved: { readonly callRoomId: string };
  CallRoomVisitorRequested: RoomReference & VisitorRequest;
  /** The only message that visitors get too. */
  CallRoomVisitorRequestResolved: RoomReference & {
    readonly requestId: string;
    readonly outcome: VisitorOutcome;
  };
}

/** One socket message about a call room, told apart by its `type`. */
export type CallRoomSocketMessage = {
  [Type in keyof CallRoomSocketFields]: { readonly type: Type } & CallRoomSocketFields[Type];
}[keyof CallRoomSocketFields];
