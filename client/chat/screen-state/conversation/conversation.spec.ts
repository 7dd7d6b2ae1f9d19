import { ChatMembership, InternalChat } from '@common/protocol/chat-records';

import { ShownMessage } from '../../store/shown-records';
import { canPinInChat, canPostInChat, canPostInThreadsOf } from './chat-permissions';
import { mergedByTime, withDayMarkers } from './day-markers';
import { InMemoryChannelContext } from './in-memory-channel-context';

const chatFor = (role: string, rules: Partial<InternalChat>) =>
  ({ memberships: [{ user: { id: 'me' }, role } as ChatMembership], ...rules }) as InternalChat;

it.each<[string, Partial<InternalChat>, boolean]>([
  ['Guest', { groupsThatCanPost: 'Everyone' }, true],
  ['Guest', { groupsThatCanPost: 'EveryoneExceptGuests' }, false],
  ['Moderator', { groupsThatCanPost: 'AdminsAndModerators' }, true],
  ['Contributor', { groupsThatCanPost: 'AdminsAndModerators', userIdsThatCanPost: ['me'] }, false],
  [
    'Contributor',
    { groupsThatCanPost: 'AdminsModeratorsAndSpecificUsers', userIdsThatCanPost: ['me'] },
    true,
  ],
  [
    'Contributor',
    { groupsThatCanPost: 'AdminsModeratorsAndSpecificUsers', userGroupIdsThatCanPost: ['writers'] },
    true,
  ],
  ['Contributor', { groupsThatCanPost: 'AdminsModeratorsAndSpecificUsers' }, false],
])('a %s under %j may post: %s', (role, rules, expected) => {
  const me = { userId: 'me', userGroupIds: new Set(['writers']) };
  expect(canPostInChat(chatFor(role, rules), me)).toBe(expected);
  expect(canPostInThreadsOf(chatFor(role, rules), me)).toBe(expected);
  expect(canPostInThreadsOf(chatFor(role, { ...rules, groupsThatCanPostInThreads: 'Everyone' }), me)).toBe(
    true,
  );
  expect(canPostInChat(chatFor(role, rules), me, true)).toBe(false);
  expect(canPinInChat(chatFor(role, rules), { ...me, userId: 'somebody else' })).toBe(false);
});

it('lets people write in a direct message for as long as somebody else is there', () => {
  const me = { userId: 'me', userGroupIds: new Set<string>() };
  const direct = (memberships: ChatMembership[]) =>
    ({ type: 'Direct', memberships }) as unknown as InternalChat;
  const canWriteWith = (...others: boolean[]) => {
    const users = [{ id: 'me' }, ...others.map((isActive, index) => ({ id: `${index}`, isActive }))];
    const memberships = users.map((user) => ({ user }) as ChatMembership);
    return canPostInChat(direct(memberships), me);
  };
  expect([canWriteWith(), canWriteWith(true), canWriteWith(false), canWriteWith(false, true)]).toEqual([
    true,
    true,
    false,
    true,
  ]);
});

it('marks the first message of each local day, and gives the same record each time', () => {
  const at = (...time: [number, number, number]) => new Date(2026, 0, ...time).toISOString();
  const message = (createdDateTime: string) =>
    ({ id: createdDateTime, createdDateTime, body: [] }) as unknown as ShownMessage;
  const messages = [at(1, 9, 0), at(1, 23, 59), at(2, 0, 1), at(4, 12, 0)].map(message);
  const shown = mergedByTime(messages, [message(at(2, 0, 0))]);
  const marked = withDayMarkers(shown);
  expect(marked.map(({ vm }) => Boolean(vm?.isNewDate))).toEqual([true, false, true, false, true]);
  expect(withDayMarkers(shown)).toEqual(marked);
  expect(withDayMarkers(shown).every((one, index) => one === marked[index])).toBe(true);
});

it('leads back from a thread to where it was opened', () => {
  const context = new InMemoryChannelContext();
  context.setChannel('c');
  context.openPanel('threads');
  context.openThread('t');
  expect([
    context.threadId(),
    context.activePanel(),
    context.threadBackTarget(),
    context.isChannelMode(),
  ]).toEqual(['t', null, 'Threads', false]);
  context.backFromThread();
  expect([context.threadId(), context.activePanel()]).toEqual([undefined, 'threads']);
  context.openPanel('members');
  context.createThread('c', 'm');
  expect([context.threadBackTarget(), context.messageId()]).toEqual(['Channel', 'm']);
  context.setMessageTarget({ chatId: 'c', messageId: 'm', token: 1 });
  context.setChannel('d');
  expect([context.messageTarget(), context.isChannelMode()]).toEqual([undefined, true]);
});
