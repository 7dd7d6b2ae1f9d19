import { CallHelpers } from '../events/call-helpers';
import { CallParticipant } from '../port/call-port';

export interface ExtraTileAvatar {
  readonly name: string;
  readonly imageUri?: string;
  readonly color: number;
  readonly sessionId: string;
}

/** One tile of the grid. It keeps its component, and with it its picture, as long as its `trackBy` stays. */
export type TilePageEntry =
  | {
      readonly kind: 'participant';
      readonly ref: CallParticipant;
      readonly mode: 'main' | 'screenshare';
      readonly trackBy: string;
    }
  | {
      readonly kind: 'extra';
      readonly avatars: readonly ExtraTileAvatar[];
      readonly totalCount: number;
      readonly trackBy: 'extra-people';
    };

/** The people and screens that want a tile. */
export interface TileCandidates {
  readonly participants: readonly CallParticipant[];
  readonly screenSharers: readonly CallParticipant[];
  /** A rank by session id. The person who has spoken last ranks highest. */
  readonly speakerOrder: Readonly<Record<string, number>>;
}

const MOST_AVATARS = 3;

/**
 * Gives out the tiles of a page. People keep their places as long as they are shown; those without a tile share one
 * at the end. Screen shares and pinned people come first, oneself comes last.
 */
export function assignTiles(
  { participants, screenSharers, speakerOrder }: TileCandidates,
  capacity: number,
  previous: readonly TilePageEntry[] = [],
): TilePageEntry[] {
  const locals = participants.filter(({ isLocalParticipant }) => isLocalParticipant);
  const pinned = participants.filter((one) => !one.isLocalParticipant && one.pin?.isLocalPin);
  const others = participants.filter((one) => !one.isLocalParticipant && !one.pin?.isLocalPin);
  const wanted = participants.length + screenSharers.length;
  const overflows = wanted > capacity;

  const byId = new Map(others.map((one) => [one.sessionId, one]));
  const reserved = locals.length + pinned.length + screenSharers.length + Number(overflows);
  const slots = CallHelpers.assignGridSlots(
    previous.flatMap((entry) =>
      entry.kind === 'participant' && entry.mode === 'main' && byId.has(entry.ref.sessionId)
        ? entry.ref.sessionId
        : [],
    ),
    [...byId.keys()],
    capacity - reserved,
    speakerOrder,
  );
  const chosen = slots.flatMap((id) => byId.get(id) ?? []);
  const hidden = others.filter((one) => !chosen.includes(one));

  const last: TilePageEntry[] = [
    ...(overflows ? [extraTile(hidden, wanted - capacity + 1)] : []),
    ...locals.map((one) => tileOf(one, 'main')),
  ];
  const groups = [
    screenSharers.map((one) => tileOf(one, 'screenshare')),
    pinned.map((one) => tileOf(one, 'main')),
    chosen.map((one) => tileOf(one, 'main')),
  ];
  return groups.reduceRight<TilePageEntry[]>(
    (placed, group) => [...group.slice(0, Math.max(0, capacity - placed.length)), ...placed],
    last,
  );
}

function tileOf(ref: CallParticipant, mode: 'main' | 'screenshare'): TilePageEntry {
  const trackBy = `${ref.sessionId}-${mode === 'main' ? 'participant' : 'screenshare'}`;
  return { kind: 'participant', ref, mode, trackBy };
}

function extraTile(hidden: readonly CallParticipant[], totalCount: number): TilePageEntry {
  const avatars = hidden.slice(0, MOST_AVATARS).map((one) => ({
    name: one.name || 'Unknown',
    imageUri: one.image,
    color: CallHelpers.avatarColor(one),
    sessionId: one.sessionId,
  }));
  return { kind: 'extra', avatars, totalCount, trackBy: 'extra-people' };
}
