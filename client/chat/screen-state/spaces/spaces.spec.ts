import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { EmbeddedPage } from '@client/core/environment/embedded-page';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ChatMembership, ChatSection, Space } from '@common/protocol/chat-records';

import { HalvioFacade } from '../../store/halvio-facade';
import { ReadInformation } from '../../store/reading/read-information';
import { ShownChat } from '../../store/shown-records';
import { ChatPage, member } from '../../testing/chat-page';
import { ChatSectionUtils, indexSections } from '../chat-section-utils';
import { defaultChannel } from './default-channel';
import { keepingUnchanged, viewSpaces } from './space-list';
import { SpaceViews } from './space-views';

const memberships = [{ user: { id: 'me' } } as ChatMembership];
const chat = (name: string, fields: Partial<ShownChat> = {}) =>
  ({
    id: name,
    name,
    type: 'Private',
    status: 'Active',
    spaceId: 's',
    memberships,
    ...fields,
  }) as ShownChat;
const section = (id: string, fields: Partial<ChatSection> = {}): ChatSection => ({
  id,
  type: 'Channel',
  spaceId: 's',
  name: id,
  chatIds: [],
  isCollapsed: false,
  displayOrder: 0,
  isDefault: false,
  ...fields,
});
const direct = { type: 'Direct', spaceId: undefined } as const;

const sections = [
  section('rest', { isDefault: true, displayOrder: 2 }),
  section('Launch', { chatIds: ['gone', 'Plan', 'beta'], displayOrder: 1 }),
  section('people', { type: 'Dm', spaceId: null, isDefault: true }),
  section('apps', { type: 'Dm', spaceId: null, isDefault: true, isAppsSection: true, name: 'Apps' }),
];
const chats = [
  chat('zoo'),
  chat('Plan'),
  chat('beta'),
  chat('Alpha'),
  chat('left', { memberships: [{ ...memberships[0], endedDateTime: '2026' } as ChatMembership] }),
  chat('Ben', direct),
  chat('thread', { type: 'Thread' }),
];

it('shows every chat of the person in one section, by name', () => {
  const index = indexSections(sections, chats, 'me');
  const shown = (place: string) =>
    index.get(place)?.map(({ name, channels }) => [name, ...channels.map((one) => one.name)]);
  expect(shown('s')).toEqual([
    ['Launch', 'beta', 'Plan'],
    ['Channels', 'Alpha', 'zoo'],
  ]);
  expect(shown('')).toEqual([['People', 'Ben'], ['Apps']]);
  expect(ChatSectionUtils.buildSpaceSections(undefined, sections, chats, 'me', false)).toHaveLength(1);
});

it("puts spaces without a place behind those that have one, and counts what isn't muted", () => {
  const spaces = ['A', 'B', 'C', 's'].map((id) => ({ id, name: id, memberships }) as unknown as Space);
  const order = [
    { spaceId: 'A', displayOrder: 5 },
    { spaceId: 'B', displayOrder: 2 },
    { spaceId: 'C', displayOrder: NaN },
  ];
  const unread = { unreadMessageCount: 2, unreadMentionCount: 1 } as ReadInformation;
  const byChat = new Map([
    ['zoo', unread],
    ['beta', unread],
    ['left', unread],
  ]);
  const inThreads = new Map([['zoo', { messages: 3, mentions: 0 }]]);
  const index = indexSections(sections, [...chats.slice(0, 2), chat('beta', { isMuted: true })], 'me');
  const views = viewSpaces(spaces, 'me', { halvioOrder: order }, index, { byChat, inThreads });
  expect(views.map(({ id, displayOrder }) => [id, displayOrder])).toEqual([
    ['B', 2],
    ['A', 5],
    ['C', 6],
    ['s', 7],
  ]);
  expect(views.at(-1)).toMatchObject({ unreadCount: 5, mentionCount: 1 });
});

it.each([
  { isEmbedded: false, counted: [3, 1] },
  { isEmbedded: true, counted: [0, 0] },
])('counts what waits in other orgs if people can go there: %o', ({ isEmbedded, counted }) => {
  const externalUnreads = signal([{ orgId: 'other', unreadMessages: 3, unreadMentions: 1 }]);
  TestBed.configureTestingModule({
    providers: [
      { provide: EmbeddedPage, useValue: isEmbedded },
      { provide: HalvioFacade, useValue: { externalUnreads } },
      { provide: AuthFacade, useValue: { currentUserId: signal(undefined) } },
      { provide: OrgsFacade, useValue: {} },
    ],
  });
  const views = TestBed.runInInjectionContext(() => new SpaceViews(signal(true)));
  expect([views.unreadMessagesCount(), views.unreadMentionsCount()]).toEqual(counted);
});

it('lists a hidden direct message again once somebody writes there or opens it, not when it is only named', async () => {
  const page = new ChatPage();
  const views = TestBed.runInInjectionContext(() => new SpaceViews(signal(true)));
  const ben = {
    id: 'ben',
    type: 'Direct',
    name: 'direct',
    memberships: [member('me'), member('ben')],
  } as const;
  await page.load({ sections, chats: [ben] });
  const listed = () =>
    views
      .spaceMap()
      .get('')
      ?.sections[0]?.channels.map(({ id }) => id);
  const hide = async () => {
    const hiding = page.store.hideDirectMessage(ben as unknown as ShownChat);
    page.answer('/ben/setVisibility', {});
    await hiding;
    const loading = page.store.loadChannel('ben');
    page.answer('/user/internalchats/ben', ben);
    await loading;
  };
  expect(listed()).toEqual(['ben']);
  await hide();
  expect(page.store.channelMap().has('ben')).toBe(true);
  expect(listed()).toEqual([]);

  const message = { id: 'm', chatId: 'ben', userId: 'ben', body: [], createdDateTime: '2026' };
  page.hear({ type: 'MessagePostedV2', orgId: 'org', chatType: 'Direct', message });
  expect(listed()).toEqual(['ben']);
  page.answer('/ben/readinformations', { unreadMessageCount: 3 });
  await vi.waitFor(() => expect(views.unreadMentionsCount()).toBe(3));
  await hide();
  page.store.showAgain('ben');
  page.answer('/ben/readinformations', {});
  expect(listed()).toEqual(['ben']);

  // The service's list leaves out what the person has only opened.
  page.store.openConversation({ chatIds: () => ['ben'], readingMessageId: () => undefined });
  page.comeBackOnline();
  await page.load({ sections, chats: [] });
  expect(listed()).toEqual(['ben']);
});

it('draws only spaces anew in which something has changed', () => {
  const build = (unreadMessageCount: number) =>
    viewSpaces(
      ['s', 't'].map((id) => ({ id, name: id, memberships }) as unknown as Space),
      'me',
      {},
      indexSections(sections, chats, 'me'),
      {
        byChat: new Map([['zoo', { unreadMessageCount, unreadMentionCount: 0 } as ReadInformation]]),
        inThreads: new Map(),
      },
    );
  const before = build(1);
  const after = keepingUnchanged(build(2), before, ({ id }) => id);
  expect(after.map((space, index) => space === before[index])).toEqual([false, true]);
});

it.each([
  ['the last one', chat('zoo'), true, 'zoo'],
  ['no archived one', chat('zoo', { status: 'Archived' }), true, 'beta'],
  ["no direct message that can't be written", chat('Ben', direct), false, 'beta'],
  ['a direct message', chat('Ben', direct), true, 'Ben'],
  ['the first of the first space', undefined, true, 'beta'],
])('begins with %s', (_, last, mayOpenDMs, expected) => {
  const unreads = { byChat: new Map(), inThreads: new Map() };
  const index = indexSections(sections, chats, 'me');
  const spaces = viewSpaces(
    [{ id: 's', name: 's', memberships } as unknown as Space],
    'me',
    {},
    index,
    unreads,
  );
  const all = [ChatSectionUtils.createDMPseudoSpace(index.get('') ?? [], unreads), ...spaces];
  expect(defaultChannel(all, last, mayOpenDMs)?.id).toBe(expected);
});
