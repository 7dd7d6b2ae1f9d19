import { ChatThreadSummary, InternalChat } from '@common/protocol/chat-records';

import { GoToItem, chatItems, highPriority, matchingItems } from './go-to-items';

const channels = [
  { id: 'design', name: 'design', type: 'Public', channelColor: 4 },
  { id: 'random', name: 'random', type: 'Public', isMuted: true },
  { id: 'colours', name: 'Colours', type: 'Thread', parentChannelId: 'design' },
  { id: 'ben', name: 'Ben Okafor', type: 'Direct' },
  { id: 'jokes', name: 'Jokes', type: 'Thread', parentChannelId: 'random' },
] as unknown as InternalChat[];
const threads = [
  { id: 'fonts', name: 'Fonts', channelId: 'design' },
  { id: 'colours', name: 'colours, as listed', channelId: 'design' },
] as unknown as ChatThreadSummary[];
const unreads = new Map(
  [
    ['design', 3, 1],
    ['colours', 1, 0],
    ['random', 5, 2],
    ['fonts', 1, 1],
    ['ben', 2, 2],
    ['jokes', 1, 0],
  ].map(([id, unreadMessageCount, unreadMentionCount]) => [
    id as string,
    { unreadMessageCount, unreadMentionCount },
  ]),
) as unknown as Parameters<typeof chatItems>[0]['unreads'];

const items = chatItems({
  channels,
  channelMap: new Map(channels.map((chat) => [chat.id, chat])),
  threads,
  unreads,
});
const names = (list: readonly GoToItem[]) => list.map(({ name }) => name);

it('lists chats before threads, and each thread once', () => {
  expect(names(items)).toEqual(['design', 'random', 'Ben Okafor', 'Fonts', 'Colours', 'Jokes']);
  expect(items.find(({ name }) => name === 'Fonts')).toMatchObject({
    parentChannelId: 'design',
    iconColor: 4,
  });
});

it('offers what is unread: direct messages, then mentions, nothing that is muted', () => {
  expect(names(highPriority(items))).toEqual(['Ben Okafor', 'design', 'Fonts', 'Colours']);
});

it.each([
  ['channel', ['design', 'random']],
  [' O ', ['Ben Okafor', 'random', 'Fonts', 'Colours', 'Jokes', 'design']],
  ['   ', []],
  ['fonts', ['Fonts']],
])('finds places by name and description, best names first: "%s"', (text, expected) => {
  expect(names(matchingItems(items, text))).toEqual(expected);
});
