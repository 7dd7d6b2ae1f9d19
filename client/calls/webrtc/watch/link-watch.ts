/*
 * Judges one incoming connection by comparing two successive readings of the browser's statistics.
 * Each read() boils the report down to totals, sets them against those kept from the last call,
 * and derives a quality from the share of lost packets and the round trip. It also names the
 * pictures whose packet count has stood still. One LinkWatch must therefore stay with one
 * connection, and calls must not overlap.
 */
import { CallTrack } from '@common/calls/call-relay';

import { CallParticipant } from '../../port/call-port';
import { IncomingMedia } from '../call-media';

type Quality = CallParticipant['connectionQuality'];

/**
 * The counts are totals since the connection began, so only the difference of two readings tells
 * about the time between them.
 */
interface Reading {
  readonly received: number;
  readonly lost: number;
  readonly roundTripMs: number;
  /** Packets by the id of the track. */
  readonly packets: ReadonlyMap<string, number>;
  /** The pictures that should have arrived by then. */
  readonly expected: readonly CallTrack[];
}

/**
 * The worse of the two measures decides, and the limits themselves still belong to the better
 * grade: a loss of 0.03 at 100 ms is 'good', and so is a round trip of exactly 600 ms.
 */
export function qualityOf(lostShare: number, roundTripMs: number): Quality {
  if (lostShare > 0.08 || roundTripMs > 600) {
    return 'poor';
  }
  return lostShare > 0.02 || roundTripMs > 250 ? 'good' : 'excellent';
}

/** Reads from the browser's figures how well one connection does and which pictures have stopped coming. */
export class LinkWatch {
  private before: Reading | undefined;

  async read(
    link: IncomingMedia,
    { publishedTracks }: CallParticipant,
    isWanted: (track: 'video' | 'screenShare') => boolean,
  ): Promise<Pick<CallParticipant, 'connectionQuality' | 'pausedTracks'>> {
    const expected = publishedTracks.filter((track) => track !== 'audio' && isWanted(track));
    const now = readingOf(await link.getStats(), expected);
    const { before } = this;
    // Kept even while disconnected, so that the first reading after a return covers just the last
    // interval.
    this.before = now;
    if (!link.isConnected) {
      return { connectionQuality: 'poor', pausedTracks: [] };
    }
    // For example, 1000 received and 10 lost before, 1090 and 20 now: 10 of 100 packets were lost,
    // a share of 0.1, which is 'poor'. The first reading counts from the beginning.
    const lost = now.lost - (before?.lost ?? 0);
    const all = now.received - (before?.received ?? 0) + lost;
    return {
      connectionQuality: qualityOf(all > 0 ? lost / all : 0, now.roundTripMs),
      pausedTracks: expected.filter((track) => {
        const id = link.incoming(track)?.id ?? '';
        // A picture must have been expected last time too, which gives a newly wanted one an
        // interval to arrive. One without figures in both readings counts as paused.
        return before?.expected.includes(track) && now.packets.get(id) === before.packets.get(id);
      }),
    };
  }
}

interface Figures {
  readonly type: string;
  readonly packetsReceived?: number;
  readonly packetsLost?: number;
  readonly trackIdentifier?: string;
  readonly nominated?: boolean;
  readonly currentRoundTripTime?: number;
}

function readingOf(report: RTCStatsReport, expected: readonly CallTrack[]): Reading {
  const figures: Figures[] = [];
  report.forEach((entry: Figures) => figures.push(entry));
  const incoming = figures.filter(({ type }) => type === 'inbound-rtp');
  // The browser gives the round trip in seconds. Without a nominated pair it counts as 0, and the
  // loss alone decides.
  const way = figures.find(({ type, nominated }) => type === 'candidate-pair' && nominated);
  return {
    received: incoming.reduce((sum, { packetsReceived = 0 }) => sum + packetsReceived, 0),
    lost: incoming.reduce((sum, { packetsLost = 0 }) => sum + packetsLost, 0),
    roundTripMs: (way?.currentRoundTripTime ?? 0) * 1000,
    packets: new Map(
      incoming.map(({ trackIdentifier = '', packetsReceived = 0 }) => [trackIdentifier, packetsReceived]),
    ),
    expected,
  };
}
