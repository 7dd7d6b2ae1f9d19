/*
 * Answers the offers of the media server and sorts the tracks that arrive on this one connection
 * by the session they belong to. Each offer comes with a list of places, which replaces what was
 * known before. The callback runs only once the new list is in force, so the tracks of a session
 * can be fetched from within it.
 */
import { CALL_TRACKS, CallTrack, ReceivedTrack } from '@common/calls/call-relay';

import { withoutKey } from '@client/core/utils/without-key';

import { IncomingMedia } from '../call-media';
import { Description, ServerLink } from './server-link';
import { ServerReport } from './server-report';

type Tracks = ReadonlyMap<CallTrack, MediaStreamTrack>;

/** Gets everybody else's pictures and sound. */
export class ReceivingLink extends ServerLink {
  private readonly report = new ServerReport(() => this.getStats());
  /** The tracks that arrive, by session. */
  private received: ReadonlyMap<string, Tracks> = new Map();

  /** Answers an offer of the server, and then tells which sessions have new tracks. */
  answer(offer: Description, received: readonly ReceivedTrack[], onReady: (sessionId: string) => void): void {
    this.step(async () => {
      await this.connection.setRemoteDescription(offer as RTCSessionDescriptionInit);
      // Makes an answer only because the server's offer has been set just before.
      await this.describe();
      this.take(received).forEach((sessionId) => onReady(sessionId));
    });
  }

  get(sessionId: string): IncomingMedia | undefined {
    const tracks = this.received.get(sessionId);
    // This is a snapshot: after another offer or a change of the connection's state it has to be
    // fetched again.
    return (
      tracks && {
        isReady: true,
        isConnected: this.isConnected,
        incoming: (track) => tracks.get(track),
        getStats: () => this.report.of([...tracks.values()]),
      }
    );
  }

  sessionIds(): readonly string[] {
    return [...this.received.keys()];
  }

  remove(sessionId: string): void {
    this.received = withoutKey(this.received, sessionId);
  }

  /** Takes over the tracks, and returns the sessions whose tracks are new. */
  private take(received: readonly ReceivedTrack[]): string[] {
    const before = this.received;
    const arriving = new Map(
      this.connection.getTransceivers().map(({ mid, receiver }) => [mid, receiver.track]),
    );
    const tracksOf = (places: readonly ReceivedTrack[]): Tracks =>
      new Map(
        places.flatMap(({ track, mid }) => {
          const arrived = arriving.get(mid);
          // A mid that the connection doesn't have is skipped, but its session still gets an
          // entry, if need be an empty one.
          return arrived ? [[track, arrived]] : [];
        }),
      );
    const sessions = Map.groupBy(received, ({ sessionId }) => sessionId);
    this.received = new Map([...sessions].map(([sessionId, places]) => [sessionId, tracksOf(places)]));
    // Compares the track objects themselves. A track that has gone counts as a difference too,
    // while a session that is no longer listed isn't returned.
    return [...this.received]
      .filter(([id, tracks]) => CALL_TRACKS.some((track) => tracks.get(track) !== before.get(id)?.get(track)))
      .map(([id]) => id);
  }
}
