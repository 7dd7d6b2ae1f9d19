import { ActiveRoomCall } from '@common/protocol/call-room-records';

/** The people in a room's call. None while the session that came with the call is an older one. */
export function activeCallParticipantIds(call: ActiveRoomCall | undefined): readonly string[] {
  const { latestCallSession: session, latestCallSessionId } = call ?? {};
  const participants = session?.id === latestCallSessionId ? (session?.participants ?? []) : [];
  const present = participants.filter(({ participantStatus }) => participantStatus === 'Active');
  return [...new Set(present.map(({ userId }) => userId))];
}
