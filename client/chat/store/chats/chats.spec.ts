import { newCollection, withReplaced } from '@client/core/facade/collection-state';
import { withListed, withMarked } from '@client/core/utils/marked-ids';
import { ChatMembership, InternalChat } from '@common/protocol/chat-records';
import { User } from '@common/protocol/people-records';

import { withChatRules, withReceivedChats } from './chat-rules';
import { NamingRules, directMessageName } from './direct-message-names';

const person = (id: string, fields: Partial<User> = {}) =>
  ({ user: { id, firstName: id, email: `${id}@x`, isActive: true, ...fields } }) as ChatMembership;
const ann = person('Ann', { lastName: 'Keller', nickname: 'Annie' });
const ben = person('Ben', { nickname: 'Benni' });

it.each<[string, ChatMembership[], Partial<NamingRules>]>([
  ['Ann Keller (you)', [ann], {}],
  ['Annie (you)', [ann], { prefersNicknames: true }],
  ['Ben', [ann, ben], {}],
  [
    'Benni, Zib',
    [ann, ben, person('Zib', { nickname: 'Helper' })],
    { prefersNicknames: true, zibUserId: 'Zib' },
  ],
  ['Deleted User, cy@x', [ann, person('D', { isActive: false }), person('cy', { firstName: '' })], {}],
])('a direct message is called "%s"', (name, members, rules) => {
  expect(directMessageName(members, { userId: 'Ann', prefersNicknames: false, ...rules })).toBe(name);
});

it('loses nothing that a record of the service leaves out', () => {
  const held = {
    id: 'c',
    type: 'Public',
    userGroups: [{ id: 'g' }],
  } as unknown as InternalChat;
  const chats = newCollection({ entities: [held] });
  const [received] = withReceivedChats(chats, [
    { id: 'c', type: 'Public', name: 'new' } as InternalChat,
  ]).entities;
  expect(received).toEqual({ ...held, name: 'new' });
});

it('keeps what was muted or not while the list of it was on its way', () => {
  const before = new Set(['a', 'b']);
  const held = withMarked(withMarked(before, ['b'], false), ['c'], true);
  expect([...withListed(held, before, ['a', 'b', 'd'])]).toEqual(['a', 'd', 'c']);
});

it('gives threads the members of their channel in the same step, and leaves other chats as they are', () => {
  const chat = (id: string, fields: Partial<InternalChat> = {}) =>
    ({ id, type: 'Public', ...fields }) as InternalChat;
  const chats = newCollection({
    entities: [
      chat('channel', { memberships: [ann] }),
      chat('thread', { type: 'Thread', parentChannelId: 'channel' }),
      chat('other'),
    ],
  });
  const changed = withReplaced(chats, 'channel', (one) => ({ ...one, memberships: [ann, ben] }));
  const rules = { nameOf: () => '', mutedIds: new Set(['thread']) };
  const settled = withChatRules(changed, rules);
  expect(settled.entityMap.get('thread')).toMatchObject({ memberships: [ann, ben], isMuted: true });
  expect(settled.entityMap.get('other')).toBe(chats.entityMap.get('other'));
  expect(withChatRules(settled, rules)).toBe(settled);
});
