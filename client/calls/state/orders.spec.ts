/*
 * Pins down how speakers are ranked and which shared screen shows, using five people with fixed
 * times of arrival. Ann stands for the person's own session, which is why the expected ranks leave
 * her out. Sharing is tested as a series of steps, since a result depends on the state before it.
 */
import { CallParticipant } from '../port/call-port';
import { NO_SCREEN_SHARERS, screenSharersAmong } from './screen-sharers';
import { activeSpeakerOf, speakerOrderOf } from './speakers';
import { participant } from './testing/fake-port';

const came = (userId: string, seconds: number) => participant(userId, { joinedAt: { seconds, nanos: 0 } });
/**
 * Dora and eve come in the same second, so their session ids decide: dora ranks below eve.
 */
const PEOPLE = [came('ann', 1), came('ben', 4), came('cem', 2), came('dora', 3), came('eve', 3)];

describe('the order of the speakers', () => {
  it.each([
    [
      'before anybody has spoken, by their coming',
      [],
      { 'ben-1': 0, 'dora-1': 1, 'eve-1': 2, 'cem-1': 3 },
      'cem',
    ],
    [
      'with the last speaker on top',
      ['gone', 'cem-1', 'ben-1'],
      { 'dora-1': 0, 'eve-1': 1, 'cem-1': 2, 'ben-1': 3 },
      'ben',
    ],
  ])('ranks %s', (_, recent, order, active) => {
    // A higher rank shows first. Among the silent, ben came last and gets 0, while cem came first
    // and gets 3. The speaker 'gone' is not in the call and takes no rank.
    expect(speakerOrderOf(PEOPLE, recent)).toEqual(order);
    expect(activeSpeakerOf(PEOPLE, recent)?.userId).toBe(active);
  });
});

describe('the screen that shows', () => {
  // Everybody stays in the order of `PEOPLE`, whatever the order of the ids given here.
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
    const sharers = steps.reduce(
      (state, who) => screenSharersAmong(state, sharing(...who)),
      NO_SCREEN_SHARERS,
    );
    expect(sharers.latestSharerId).toBe(latest && `${latest}-1`);
    expect(sharers.screenSharerIds).toEqual(all.map((id) => `${id}-1`));
  });

  it('is no longer the chosen one when that ends', () => {
    const chosen = {
      ...screenSharersAmong(NO_SCREEN_SHARERS, sharing('ben', 'cem')),
      selectedSharerId: 'ben-1',
    };
    expect(screenSharersAmong(chosen, sharing('ben', 'cem')).selectedSharerId).toBe('ben-1');
    // Cem still shares, but the choice was ben's screen, so it lapses instead of moving on to cem.
    expect(screenSharersAmong(chosen, sharing('cem')).selectedSharerId).toBeUndefined();
  });
});
