/*
 * Covers the two rules that arrange a call's pictures: the rank of the speakers and the succession
 * of shared screens. Both are plain functions, so the tests hand in people and earlier state and
 * compare the results without a running call. Session ids are the user id with '-session' behind
 * it.
 */
import { CallParticipant } from '../../port/call-port';
import { NO_SCREEN_SHARERS, screenSharersAmong } from './screen-sharers';
import { activeSpeakerOf, speakerOrderOf } from './speakers';
import { participant } from '../testing/silent-call';

/**
 * The seconds matter only in relation to one another: a smaller number means an earlier arrival.
 */
const came = (userId: string, seconds: number) => participant(userId, { joinedAt: { seconds, nanos: 0 } });
const PEOPLE = [came('ann', 1), came('ben', 4), came('cem', 2), came('dora', 3), came('eve', 3)];

describe('the order of the speakers', () => {
  it.each([
    [
      'before anybody has spoken, by their coming',
      [],
      { 'ben-session': 0, 'dora-session': 1, 'eve-session': 2, 'cem-session': 3 },
      'cem',
    ],
    [
      'with the last speaker on top',
      ['gone', 'cem-session', 'ben-session'],
      { 'dora-session': 0, 'eve-session': 1, 'cem-session': 2, 'ben-session': 3 },
      'ben',
    ],
  ])('ranks %s', (_, recent, order, active) => {
    expect(speakerOrderOf(PEOPLE, recent)).toEqual(order);
    // Without speakers the earliest of the others is active, so cem with 2 is expected and not ann
    // with 1, who is the local participant.
    expect(activeSpeakerOf(PEOPLE, recent)?.userId).toBe(active);
  });
});

describe('the screen that shows', () => {
  const sharing = (...userIds: readonly string[]): CallParticipant[] =>
    PEOPLE.map((one) => ({ ...one, publishedTracks: userIds.includes(one.userId) ? ['screenShare'] : [] }));

  it.each([
    ['the last one that began', [['ben'], ['ben', 'cem']], 'cem', ['ben', 'cem']],
    ['the own one, if it is the first', [['ann'], ['ann', 'ben']], 'ben', ['ann', 'ben']],
    ['another’s, although the own one is newer', [['ben'], ['ann', 'ben']], 'ben', ['ben', 'ann']],
    [
      'the next in the order of the people',
      [['dora'], ['dora', 'ben'], ['dora', 'ben', 'cem'], ['ben', 'dora']],
      'ben',
      ['dora', 'ben'],
    ],
    ['none, once nobody shares', [['ben'], []], undefined, []],
  ])('is %s', (_, steps, latest, all) => {
    // Each step gets the sharers of the step before. In the fourth case dora, ben and cem begin in
    // turn. When cem stops, ben takes over because he precedes dora among the people, although the
    // ids still list dora first.
    const sharers = steps.reduce(
      (state, who) => screenSharersAmong(state, sharing(...who)),
      NO_SCREEN_SHARERS,
    );
    // The `&&` lets undefined through for the case in which nobody shares.
    expect(sharers.latestSharerId).toBe(latest && `${latest}-session`);
    expect(sharers.screenSharerIds).toEqual(all.map((id) => `${id}-session`));
  });

  it('is no longer the chosen one when that ends', () => {
    // Adds a choice to a state in which ben and cem share, as pinning ben's screen would.
    const chosen = {
      ...screenSharersAmong(NO_SCREEN_SHARERS, sharing('ben', 'cem')),
      selectedSharerId: 'ben-session',
    };
    expect(screenSharersAmong(chosen, sharing('ben', 'cem')).selectedSharerId).toBe('ben-session');
    expect(screenSharersAmong(chosen, sharing('cem')).selectedSharerId).toBeUndefined();
  });
});
