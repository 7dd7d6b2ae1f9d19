import { ViewSpace } from '@client/chat/screen-state/chat-section-utils';
import { InternalChat } from '@common/protocol/chat-records';
import { User } from '@common/protocol/people-records';

import { availableChannels, availableSpaces, availableUsers, shouldIncludeDMs } from './search-options';

const members = (...ids: string[]) =>
  ids.map((id) => ({
    user: { id: id.replace('-', '') },
    ...(id.startsWith('-') && { endedDateTime: '2026-01-01' }),
  }));
const chat = (id: string, type: string, fields: object, ...userIds: string[]) =>
  ({ id, type, memberships: members(...userIds), ...fields }) as unknown as InternalChat;

const channels = [
  chat('design', 'Public', { spaceId: 'product' }, 'ann', 'ben', '-cleo'),
  chat('pricing', 'Private', { spaceId: 'sales' }, 'ann', 'cleo'),
  chat('ann+ben', 'Direct', {}, 'ann', 'ben'),
  chat('colours', 'Thread', { spaceId: 'product', parentChannelId: 'design' }),
  chat('lunch', 'Thread', { parentChannelId: 'ann+ben' }),
  chat('orphan', 'Thread', { parentChannelId: 'gone' }),
];
const chats = new Map(channels.map((one) => [one.id, one]));
const spaces = [
  { memberships: [] },
  { id: 'product', memberships: members('ann', 'ben') },
  { id: 'sales', memberships: members('ann', 'cleo') },
] as unknown as ViewSpace[];
const users = ['ann', 'ben', 'cleo', 'dora'].map((id) => ({ id }) as User);

const picked = (fields: object) => ({
  ...{ fromUserIds: [], spaceIds: [], channelIds: [], includeDms: true },
  ...fields,
});

it.each([
  ['nothing', {}, true],
  ['a space', { spaceIds: ['product'] }, false],
  ['the direct messages and a space', { spaceIds: [undefined, 'product'] }, true],
  ['a space and a direct message', { spaceIds: ['product'], channelIds: ['ann+ben'] }, false],
  ['a channel', { channelIds: ['design'] }, false],
  ['a thread of a channel', { channelIds: ['colours'] }, false],
  ['a thread of a direct message', { channelIds: ['lunch'] }, true],
  ['a chat that is gone', { channelIds: ['former'] }, false],
  ['a thread whose chat is gone', { channelIds: ['orphan'] }, false],
  ['somebody whose direct messages are closed', { fromUserIds: ['cleo'] }, true],
])('searches direct messages as the filters need it: %s', (_, fields, expected) => {
  expect(shouldIncludeDMs(picked(fields), chats)).toBe(expected);
});

it.each([
  [{}, 'ann ben cleo dora', ' product sales', 'design pricing ann+ben colours lunch orphan'],
  [{ spaceIds: ['sales'], includeDms: false }, 'ann cleo', ' product sales', 'pricing'],
  [{ spaceIds: [undefined, 'sales'] }, 'ann ben cleo dora', ' product sales', 'pricing ann+ben'],
  [{ fromUserIds: ['ben'] }, 'ann ben cleo dora', ' product', 'design ann+ben colours lunch'],
  [{ fromUserIds: ['cleo'], includeDms: false }, 'ann ben cleo dora', 'sales', 'pricing'],
  [
    { channelIds: ['colours'], includeDms: false },
    'ann ben',
    'product',
    channels.map(({ id }) => id).join(' '),
  ],
  [{ channelIds: ['design'], fromUserIds: ['dora'], includeDms: false }, 'ann ben dora', '', 'design'],
])('lists what goes together with %o', (fields, people, places, rooms) => {
  const choice = picked(fields);
  const rest = availableChannels(channels, choice, chats);
  const ids = (list: readonly { id?: string }[]) => list.map(({ id = '' }) => id).join(' ');
  expect(ids(availableUsers(users, choice, spaces, chats))).toBe(people);
  expect(ids(availableSpaces(spaces, choice, rest, chats))).toBe(places);
  expect(ids(rest)).toBe(rooms);
});
