import { ChatThreadSummary } from '@common/protocol/chat-records';

import { threadsByActivity } from './thread-activity';
import { defaultThreadName } from './thread-name';

describe('the proposed name of a thread', () => {
  it.each([
    ['Hello, world! How are you?', [], 'Hello, world How are you'],
    ['x'.repeat(40), [], 'Thread'],
    ['🎉 Launch 🚀 party', [], 'Launch party'],
    ['', ['thread'], 'Thread 1'],
    ['Deploy', ['deploy', 'Deploy 1'], 'Deploy 2'],
    ['one two three four five six seven eight', [], 'one two three four five six seven'],
    // With the number that the taken name calls for, four words would have 38 characters.
    [
      'abcdefgh abcdefgh abcdefgh abcdefghi',
      ['abcdefgh abcdefgh abcdefgh abcdefghi'],
      'abcdefgh abcdefgh abcdefgh',
    ],
  ])('%j with %j is %j', (text, taken, name) => expect(defaultThreadName(text, taken)).toBe(name));
});

it('lists threads by their latest word and parts off the silent ones', () => {
  const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();
  const thread = (id: string, created: number, lastMessage?: object) =>
    ({ id, name: id, participants: [], createdDateTime: daysAgo(created), lastMessage }) as ChatThreadSummary;
  const { active, older } = threadsByActivity([
    thread('silent', 6),
    thread('edited', 9, { createdDateTime: daysAgo(8), editedDateTime: daysAgo(1) }),
    thread('new', 4),
  ]);
  expect([active, older].map((list) => list.map(({ id }) => id))).toEqual([['edited', 'new'], ['silent']]);
});
