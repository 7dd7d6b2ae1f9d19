/*
 * Checks who gets which tile by running assignTiles on invented people and comparing the whole
 * page as one line of names. A page from one call can be handed to the next as the previous one,
 * which is how the tests see whether people keep their places.
 */
import { describe, expect, it } from 'vitest';

import { CallParticipant } from '../port/call-port';
import { fakeParticipant } from '../testing/fake-call';
import { TilePageEntry, assignTiles } from './tiles-page';

const me = fakeParticipant('me', { isLocalParticipant: true });
const others = ['o1', 'o2', 'o3', 'o4', 'o5', 'o6'].map((name) => fakeParticipant(name));

/** The names on the page; a shared screen has its own mark, and the last tile lists whom it stands for. */
function namesOn(page: readonly TilePageEntry[]): string {
  return page
    .map((entry) =>
      entry.kind === 'extra'
        ? `+${entry.totalCount} (${entry.avatars.map(({ name }) => name).join(' ')})`
        : entry.ref.name + (entry.mode === 'screenshare' ? ' screen' : ''),
    )
    .join(', ');
}

interface Wishes {
  readonly speakers?: readonly string[];
  readonly screenSharers?: readonly CallParticipant[];
  readonly previous?: readonly TilePageEntry[];
}

function pageOf(
  participants: readonly CallParticipant[],
  capacity: number,
  { speakers = [], screenSharers = [], previous }: Wishes = {},
): TilePageEntry[] {
  // Ranks are keyed by session id and grow along the list, so the last name given counts as the
  // latest speaker.
  const speakerOrder = Object.fromEntries(speakers.map((name, rank) => [`${name}-session`, rank]));
  return assignTiles({ participants, screenSharers, speakerOrder }, capacity, previous);
}

describe('assignTiles', () => {
  it('gives a new speaker the place of somebody else, and leaves the rest where they are', () => {
    const before = pageOf([me, ...others], 4);
    // Seven people want four tiles. Oneself and the shared tile take two, so two others fit; the
    // count is 7 - 4 + 1 = 4, though only three of them are named.
    expect(namesOn(before)).toBe('o1, o2, +4 (o3 o4 o5), me');

    const after = pageOf([me, ...others], 4, { speakers: ['o5'], previous: before });
    expect(namesOn(after)).toBe('o1, o5, +4 (o2 o3 o4), me');
  });

  it('puts screens and pinned people first, and oneself last', () => {
    const [o1, o2, o3] = others.map((one, index) =>
      index === 1 ? { ...one, pin: { isLocalPin: true, pinnedAt: 1 } } : one,
    );
    const people = [me, o1, o2, o3].filter((one) => !!one);
    // The first of the others has a tile for the screen and another for the person. That makes
    // five tiles for six places, so nobody is left out.
    expect(namesOn(pageOf(people, 6, { screenSharers: people.slice(1, 2) }))).toBe(
      'o1 screen, o2, o1, o3, me',
    );
  });

  // With room for one, the page still has two tiles, because the shared tile and oneself are not
  // cut to the capacity. Its count is then 3 - 1 + 1 = 3, one more than the two people named.
  it.each([
    [1, '+3 (o1 o2), me'],
    [2, '+2 (o1 o2), me'],
    [3, 'o1, o2, me'],
  ])('always shows oneself and whom a page for %i leaves out', (capacity, names) => {
    expect(namesOn(pageOf([me, ...others.slice(0, 2)], capacity))).toBe(names);
  });
});
