import { pinnedEmojiSlots, unresolvedText, withPinned } from './pinned-emoji-slots';

const known = (colons: string) =>
  colons.startsWith(':wave:') ? { id: 'wave', name: 'Wave', colons: ':wave::skin-tone-3:' } : undefined;

it('shows three of the pinned emoji, and calls one deleted only when the org has told its own', () => {
  const pinned = [':gone:', ':wave:', ':lost:', ':fourth:'];
  const texts = [false, true].map((isLoaded) =>
    unresolvedText(pinnedEmojiSlots(pinned, known, isLoaded), false),
  );
  expect(texts).toEqual(['', ':gone: and :lost: have been deleted']);
  expect(pinnedEmojiSlots(pinned, known, true).map(({ label }) => label)).toEqual([
    ':gone:',
    ':wave:',
    ':lost:',
  ]);
});

it.each([
  [[':a:'], false, ':a: has been deleted'],
  [[':a:'], true, ":a: has either been deleted or doesn't exist in this org"],
  [[':a:', ':b:', ':c:'], true, ":a:, :b: and :c: have either been deleted or don't exist in this org"],
])('tells of %j in several orgs or one (%s)', (pinned, hasMultipleOrgs, text) => {
  expect(unresolvedText(pinnedEmojiSlots(pinned, known, true), hasMultipleOrgs)).toBe(text);
});

it.each([
  [[], ':wave::skin-tone-4:', [':wave:']],
  [[':wave:'], ':wave::skin-tone-4:', [':wave:']],
  [[':a:', ':b:', ':c:'], ':wave:', [':a:', ':b:', ':c:']],
])('pins to %j the emoji %s', (pinned, colons, expected) => {
  expect(withPinned(pinned, colons)).toEqual(expected);
});
