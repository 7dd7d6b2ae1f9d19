/*
 * Turns peers into participants and keeps them in one list that subscribers can follow. A change
 * puts a new list in place of the old one and leaves the old one as it was, so a comparison by
 * reference shows what is different. Late subscribers get the present list at once.
 */
import { BehaviorSubject } from 'rxjs';

import { isSameValue } from '@client/core/utils/is-same-list';
import { CallPeer, CallTrack } from '@common/calls/call-relay';

import { CallParticipant } from '../port/call-port';

const NO_TRACKS: readonly CallTrack[] = [];

export function participantOf(peer: CallPeer, isLocalParticipant: boolean): CallParticipant {
  const { sessionId, userId, name, image, custom, joinedAt } = peer;
  // The time of joining comes in milliseconds and is split: 1250 becomes 1 second and 250,000,000
  // nanos.
  return {
    sessionId,
    userId,
    name,
    image,
    custom,
    isLocalParticipant,
    joinedAt: { seconds: Math.floor(joinedAt / 1000), nanos: (joinedAt % 1000) * 1_000_000 },
    publishedTracks: NO_TRACKS,
    pausedTracks: NO_TRACKS,
    audioLevel: 0,
    isSpeaking: false,
    connectionQuality: 'unknown',
  };
}

/** Who is in the call, in the order in which they came. Only a participant that changes becomes a new object. */
export class Roster {
  private readonly participants = new BehaviorSubject<readonly CallParticipant[]>([]);
  readonly participants$ = this.participants.asObservable();

  get all(): readonly CallParticipant[] {
    return this.participants.value;
  }

  get(sessionId: string): CallParticipant | undefined {
    return this.all.find((participant) => participant.sessionId === sessionId);
  }

  add(participant: CallParticipant): void {
    // A session that is already in the list keeps its place and its state, and the newer object is
    // dropped.
    if (!this.get(participant.sessionId)) {
      this.participants.next([...this.all, participant]);
    }
  }

  remove(sessionId: string): void {
    // Sends out a new list even if nobody in it had this id.
    this.participants.next(this.all.filter((other) => other.sessionId !== sessionId));
  }

  /** Changes several at once, so that they reach the screen together. */
  change(changes: ReadonlyMap<string, Partial<CallParticipant>>): void {
    const before = this.all;
    const after = before.map((participant) => {
      // Without a change for this session there is nothing to compare, and the same object stays.
      // Changes for unknown ids have no effect.
      const change = changes.get(participant.sessionId) ?? {};
      const isChanged = Object.entries(change).some(
        ([key, value]) => !isSameValue(participant[key as keyof CallParticipant], value),
      );
      return isChanged ? { ...participant, ...change } : participant;
    });
    // Subscribers hear nothing if all values were the same before.
    if (after.some((participant, index) => participant !== before[index])) {
      this.participants.next(after);
    }
  }

  changeOne(sessionId: string, change: Partial<CallParticipant>): void {
    this.change(new Map([[sessionId, change]]));
  }
}
