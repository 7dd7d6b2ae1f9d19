/*
 * Feeds Speakers with series of levels and checks who is in front and who counts as speaking.
 */
import { Speakers } from './speakers';

describe('Speakers', () => {
  // In the case of the cough, smoothing lifts ben to only 0.3 * 0.4 = 0.12, while ann stands near
  // 0.19 and would have to be exceeded by half.
  it.each<[string, Record<'ann' | 'ben', number>[], string | undefined]>([
    ['nobody at first', [{ ann: 0.01, ben: 0 }], undefined],
    ['whoever speaks', [{ ann: 0, ben: 0.2 }], 'ben'],
    ['the last one during a silence', [{ ann: 0.2, ben: 0 }, ...Array(20).fill({ ann: 0, ben: 0 })], 'ann'],
    [
      'the same one at a cough of another',
      [...Array(9).fill({ ann: 0.2, ben: 0 }), { ann: 0.2, ben: 0.4 }],
      'ann',
    ],
    [
      'the other one who goes on speaking',
      [...Array(9).fill({ ann: 0.2, ben: 0 }), ...Array(9).fill({ ann: 0, ben: 0.2 })],
      'ben',
    ],
  ])('has in front %s', (_, levels, expected) => {
    const speakers = new Speakers();
    levels.forEach((level, index) => speakers.hear(new Map(Object.entries(level)), index * 200));
    expect(speakers.dominant).toBe(expected);
  });

  it('lets people speak on through the pauses between their words', () => {
    const speakers = new Speakers();
    const isSpeaking = (level: number, now: number) =>
      speakers.hear(new Map([['ann', level]]), now).get('ann')?.isSpeaking;
    // The pause allowed is 700 ms, so 600 ms after the last sound still counts as speaking and 800
    // ms doesn't.
    expect([isSpeaking(0.2, 0), isSpeaking(0, 600), isSpeaking(0, 800)]).toEqual([true, true, false]);
  });
});
