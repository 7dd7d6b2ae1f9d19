import { CallHelpers } from '../../events/call-helpers';
import { CallParticipant } from '../../port/call-port';

/** Moves the session that speaks now to the end. */
export function withSpeaker(recentSpeakers: readonly string[], sessionId: string): readonly string[] {
  return [...recentSpeakers.filter((id) => id !== sessionId), sessionId];
}

/** A rank for each of the others, by session. Higher ones show first: who spoke last, then who came first. */
export function speakerOrderOf(
  participants: readonly CallParticipant[],
  recentSpeakers: readonly string[],
): Readonly<Record<string, number>> {
  const others = participants.filter(({ isLocalParticipant }) => !isLocalParticipant);
  const silent = others
    .filter(({ sessionId }) => !recentSpeakers.includes(sessionId))
    .sort((a, b) => joinedAt(b) - joinedAt(a) || (a.sessionId < b.sessionId ? -1 : 1))
    .map(({ sessionId }) => sessionId);
  const speakers = recentSpeakers.filter((id) => others.some(({ sessionId }) => sessionId === id));
  return Object.fromEntries([...silent, ...speakers].map((id, rank) => [id, rank]));
}

/** The one who spoke last; before anybody has spoken, the one who came first. */
export function activeSpeakerOf(
  participants: readonly CallParticipant[],
  recentSpeakers: readonly string[],
): CallParticipant | undefined {
  const others = participants.filter(({ isLocalParticipant }) => !isLocalParticipant);
  const last = recentSpeakers.findLast((id) => others.some(({ sessionId }) => sessionId === id));
  const came = (participant: CallParticipant) => joinedAt(participant) || Infinity;
  return last
    ? others.find(({ sessionId }) => sessionId === last)
    : others.reduce<CallParticipant | undefined>(
        (first, other) => (first && came(first) <= came(other) ? first : other),
        undefined,
      );
}

const joinedAt = (participant: CallParticipant) => CallHelpers.joinedAtMs(participant.joinedAt);
