/*
 * Feeds mapReactions four raw reactions, checks how they are grouped, counted and ordered, and
 * then asks ownVariant for one user's exact code.
 */
import { mapReactions, ownVariant } from './reaction-groups';

const at = (second: number) => `2026-03-04T12:00:0${second}.000Z`;

it('joins the skin tones of an emoji in one chip, at its first use', () => {
  const groups = mapReactions(
    [
      { emoji: ':+1::skin-tone-3:', userIds: ['ann', 'stranger'], emojiGroupTimestamp: at(5) },
      { emoji: ':tada:', userIds: ['ben'], emojiGroupTimestamp: at(2) },
      { emoji: ':+1:', userIds: ['ben'], emojiGroupTimestamp: at(1) },
      { emoji: ':wave:', userIds: ['ben'] },
    ],
    'ann',
  );
  // :+1: counts 2 + 1 and takes the earlier time, 1, so it precedes :tada: at 2. :wave: has no
  // time, which sorts first.
  expect(
    groups.map(({ baseName, totalCount, includesSelf }) => [baseName, totalCount, includesSelf]),
  ).toEqual([
    [':wave:', 1, false],
    [':+1:', 3, true],
    [':tada:', 1, false],
  ]);
  const [, thumbs] = groups;
  expect(thumbs?.emojiGroupTimestamp).toBe(at(1));
  expect(thumbs && ownVariant(thumbs, 'ann')).toBe(':+1::skin-tone-3:');
});
