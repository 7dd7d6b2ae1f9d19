import { shownStatusEmoji } from './status-emoji';

const compass = { name: 'northwind', imageUrl: '/compass.svg' };

it.each([
  ['none', undefined, true, { name: 'speech_balloon' }],
  ['a common one', ':wave::skin-tone-3:', true, { name: ':wave::skin-tone-3:' }],
  ['one of the org', ':northwind:', true, { name: ':northwind:', custom: { ...compass, id: 'northwind' } }],
  ['one that may still come', ':old_logo:', false, { name: ':old_logo:' }],
  ['one that the org had', ':old_logo:', true, { name: 'speech_balloon' }],
])('the emoji of a status: %s', (_, emoji, hasLoaded, expected) => {
  expect(shownStatusEmoji(emoji, new Map([['northwind', compass]]), hasLoaded)).toEqual(expected);
});
