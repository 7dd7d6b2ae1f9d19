import type { CallSession, CallSessionParticipant, CallType } from '@common/protocol/call-records';
import type { InternalChat } from '@common/protocol/chat-records';

import { Database } from '../core/database';

/** One talk in a chat or in a call room, from the first who comes to the last who leaves. */
export interface Talk {
  readonly id: string;
  readonly orgId: string;
  readonly chatId: string | null;
  readonly roomId: string | null;
  readonly sessionId: string;
  readonly type: CallType;
  /** The message that shows it in its chat. */
  readonly messageId: string | null;
  readonly startedAt: string;
  readonly endedAt: string | null;
  /** The most people who were in it at once. */
  readonly peak: number;
}

export const findCalls = (db: Database, rest: string, ...values: string[]): Talk[] =>
  db.all<Talk>(
    `SELECT id, org_id AS orgId, chat_id AS chatId, room_id AS roomId, session_id AS sessionId, type,
       message_id AS messageId, started_at AS startedAt, ended_at AS endedAt, peak
     FROM calls WHERE ${rest}`,
    ...values,
  );

export const callById = (db: Database, id: string): Talk | undefined => findCalls(db, 'id = ?', id)[0];

export const runningCallOf = (db: Database, chatId: string): Talk | undefined =>
  findCalls(db, 'chat_id = ? AND ended_at IS NULL', chatId)[0];

export const runningCallOfRoom = (db: Database, roomId: string): Talk | undefined =>
  findCalls(db, 'room_id = ? AND ended_at IS NULL', roomId)[0];

/** Where a call is, as its events say it. */
export const placeOf = ({ chatId, roomId }: Pick<Talk, 'chatId' | 'roomId'>) =>
  roomId ? { callRoomId: roomId } : { channelId: chatId ?? '' };

/** The newest call of each of these chats, as their records carry it. */
export function latestCalls(
  db: Database,
  chatIds: readonly string[],
): ReadonlyMap<string, InternalChat['latestHalvioCall']> {
  const calls = findCalls(
    db,
    `chat_id IN (SELECT value FROM json_each(?))
     AND started_at = (SELECT max(started_at) FROM calls AS other WHERE other.chat_id = calls.chat_id)`,
    JSON.stringify(chatIds),
  );
  return new Map(
    calls.map(({ id, chatId, sessionId, endedAt }) => [
      chatId ?? '',
      { id, status: endedAt ? 'Ended' : 'InProgress', latestCallSessionId: sessionId },
    ]),
  );
}

interface ParticipantRow {
  readonly user_id: string;
  readonly status: CallSessionParticipant['participantStatus'];
  readonly is_invitee: number;
}

/** Everybody who has been in the call or was rung, in that order. */
export const participantsOf = (db: Database, callId: string): CallSessionParticipant[] =>
  db
    .all<ParticipantRow>(
      'SELECT user_id, status, is_invitee FROM call_participants WHERE call_id = ? ORDER BY rowid',
      callId,
    )
    .map((row) => ({
      userId: row.user_id,
      participantStatus: row.status,
      isInvitee: row.is_invitee === 1,
    }));

export function sessionRecord(db: Database, call: Talk): CallSession {
  const participants = participantsOf(db, call.id);
  return {
    id: call.sessionId,
    halvioCallId: call.id,
    orgId: call.orgId,
    currentParticipantCount: participants.filter(isActive).length,
    peakParticipants: call.peak,
    participants,
    startedDateTime: call.startedAt,
    endedDateTime: call.endedAt,
  };
}

/** Whether somebody is in the call at the moment. */
export const isIn = (db: Database, callId: string, userId: string): boolean =>
  participantsOf(db, callId).some((one) => one.userId === userId && isActive(one));

export const isActive = ({ participantStatus }: CallSessionParticipant) => participantStatus === 'Active';
