/*
 * Merges the org's users and the people in a call into one list sorted by name, and narrows such a
 * list by a typed text. Users of the org bring their own names and pictures, while the call brings
 * the state of their microphone, pin and session. People who are only in the call are added with
 * what the call tells of them. Both kinds take that state from one helper.
 */
import { OrgUser } from '@client/orgs/users/org-user';

import { CallHelpers } from '../events/call-helpers';
import { CallParticipant } from '../port/call-port';

/** Somebody in the call, with what tells others who it is. */
export interface CallPerson {
  readonly userId: string;
  readonly displayName: string;
}

/** One person in the list of those in the call. */
export interface ParticipantRow {
  /** The user's id. */
  readonly id: string;
  readonly displayName: string;
  readonly email?: string;
  readonly photoUrl?: string;
  readonly photoVersion?: number;
  readonly avatarColor?: number;
  /**
   * Also true for somebody who isn't in the call, since no audio track is published then.
   */
  readonly isMuted: boolean;
  readonly isPinned: boolean;
  /**
   * Empty for a user without a session in the call.
   */
  readonly callSessionId: string;
  readonly isLocalUser: boolean;
  readonly isVisitor: boolean;
}

/** One row for each person, by name. People whom the org doesn't know have the name that the call gives. */
export function participantRows(
  users: readonly OrgUser[],
  participants: readonly CallParticipant[],
): ParticipantRow[] {
  const sessions = new Map<string, CallParticipant>();
  for (const participant of participants) {
    // If a user id occurs twice, the first participant wins, so that the person gets a single row.
    if (!sessions.has(participant.userId)) {
      sessions.set(participant.userId, participant);
    }
  }
  const known = new Set(users.map(({ id }) => id));
  const rows = [
    ...users.map((user) => ({
      id: user.id,
      displayName: user.displayName ?? 'Unknown',
      email: user.email,
      photoUrl: user.photoUrl,
      photoVersion: user.photoVersion,
      avatarColor: user.avatarColor,
      ...stateOf(sessions.get(user.id)),
      isVisitor: false,
    })),
    ...[...sessions.values()]
      .filter(({ userId }) => !known.has(userId))
      .map((participant) => ({
        id: participant.userId,
        displayName: participant.name || 'Unknown',
        photoUrl: participant.image,
        photoVersion: 1,
        avatarColor: CallHelpers.avatarColor(participant),
        ...stateOf(participant),
        isVisitor: CallHelpers.isVisitor(participant),
      })),
  ];
  // The array is built here, so sorting it in place leaves the arguments as they were. Upper and
  // lower case count as equal, accents don't.
  return rows.sort((a, b) =>
    a.displayName.localeCompare(b.displayName, undefined, { sensitivity: 'accent' }),
  );
}

export function searchRows(rows: readonly ParticipantRow[], text: string): readonly ParticipantRow[] {
  // An empty text is part of every string, so it keeps all rows.
  const wanted = text.trim().toLowerCase();
  return rows.filter(({ displayName, email = '' }) =>
    [displayName, email].some((one) => one.toLowerCase().includes(wanted)),
  );
}

const stateOf = (participant: CallParticipant | undefined) => ({
  isMuted: !participant?.publishedTracks.includes('audio'),
  isPinned: participant?.pin?.isLocalPin ?? false,
  callSessionId: participant?.sessionId ?? '',
  isLocalUser: participant?.isLocalParticipant ?? false,
});
