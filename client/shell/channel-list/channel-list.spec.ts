/*
 * Tests the functions behind the channel list: the marks of rows and sections, the names of direct
 * messages, which sections take apps or people, and the choices for notifications. They are called
 * directly with plain objects, so no component is rendered. Small builders supply the records, and
 * each test overrides only the fields that it is about.
 */
import { ShownChat } from '@client/chat/store/shown-records';
import { ChatSection } from '@common/protocol/chat-records';
import { User } from '@common/protocol/people-records';

import { RowSources, conversationRow, sectionRows } from './conversation-rows';
import { getDmDisplayName } from './conversation/dm-display-name';
import { notificationChoices, notificationKeyOf } from './conversation/notification-choices';
import { canSectionReceive } from './section/section-acceptance';

const user = (id: string, fields: Partial<User> = {}): User => ({ id, userType: 'Internal', ...fields });

/**
 * Each id becomes a member whose first name is the id itself, so names such as 'ann' can be
 * expected below. The cast allows fields that these tests don't need to be left out.
 */
function chat(fields: Partial<ShownChat> = {}, ...userIds: string[]): ShownChat {
  const memberships = userIds.map((id) => ({
    user: user(id, { firstName: id }),
    internalChatId: 'chat',
    role: 'Contributor' as const,
  }));
  return {
    id: 'chat',
    type: 'Public',
    name: 'design',
    channelColor: 1,
    memberships,
    ...fields,
  } as ShownChat;
}

/**
 * Nothing unread, no calls and 'me' as the current person, unless a test says otherwise.
 */
function sources(fields: Partial<RowSources> = {}): RowSources {
  return {
    unreads: { byChat: new Map(), inThreads: new Map() },
    currentUserId: 'me',
    usersMap: new Map(),
    displayUserIds: new Map(),
    zibChats: new Map(),
    callSessions: new Map(),
    ...fields,
  };
}

describe('rows', () => {
  // The chat's threads add 1 message and 2 mentions whatever is passed in, so `unread(3, 1)` leads
  // to 1 + 2 = 3 mentions.
  const unread = (messages: number, mentions: number) =>
    sources({
      unreads: {
        byChat: new Map([
          [
            'chat',
            { id: 'chat', lastReadDateTime: '', unreadMessageCount: messages, unreadMentionCount: mentions },
          ],
        ]),
        inThreads: new Map([['chat', { messages: 1, mentions: 2 }]]),
      },
    });
  const section = (channels: ShownChat[]) =>
    ({
      id: 's',
      type: 'Channel',
      name: 'S',
      chatIds: [],
      isCollapsed: false,
      displayOrder: 0,
      isDefault: false,
      channels,
    }) as const;

  it('count threads along, and leave muted chats out of their section only', () => {
    expect(conversationRow(chat(), unread(3, 1))).toMatchObject({ isUnread: true, mentionCount: 3 });
    expect(sectionRows(section([chat()]), unread(3, 1))).toMatchObject({ isUnread: true, mentionCount: 3 });
    // Muting takes the chat out of the section's sums, while its own row below keeps its 3
    // mentions.
    const muted = sectionRows(section([chat({ isMuted: true })]), unread(3, 1));
    expect(muted).toMatchObject({ isUnread: false, mentionCount: 0 });
    expect(muted.rows[0]).toMatchObject({ isUnread: true, mentionCount: 3 });
    // A muted direct message differs from a muted channel: it stays unread, but its own number
    // falls to 0.
    const direct = conversationRow(chat({ type: 'Direct', isMuted: true }), unread(3, 1));
    expect(direct).toMatchObject({ isUnread: true, mentionCount: 0 });
  });

  it('tell of the other person only between two, and keep notes to oneself', () => {
    const ben = user('ben', { isInCall: true });
    const withBen = sources({
      usersMap: new Map([['ben', ben]]),
      displayUserIds: new Map([['chat', 'ben']]),
    });
    // Ben is named as the face of the chat in each case, yet his call is told only between two.
    // With Ann there too, the row looks up no other person, so the hint is gone.
    const row = (...userIds: string[]) => conversationRow(chat({ type: 'Direct' }, ...userIds), withBen);
    expect(row('me', 'ben')).toMatchObject({ callHint: 'In a call', canHide: true });
    expect(row('me', 'ben', 'ann')).toMatchObject({ callHint: undefined, canHide: true });
    // One membership is too few: `canHide` asks for more than one.
    expect(row('me')).toMatchObject({ canHide: false });
  });
});

it.each([
  ['the person alone', ['me'], 'me (you)'],
  ['one other, with their job', ['me', 'ben'], 'Ben Sato - Engineer'],
  ['several', ['me', 'ben', 'ann'], 'Ben Sato, ann'],
])('names a direct message after %s', (_, userIds, name) => {
  // Only Ben has a record here, so 'me' and 'ann' have to get their names from the memberships.
  // His job title appears with one other person, but not among several.
  const users = new Map([['ben', { fullName: 'Ben Sato', jobTitle: 'Engineer' }]]);
  expect(getDmDisplayName(chat({}, ...userIds), 'me', users)).toBe(name);
});

it('keeps apps and people apart, except where somebody made the section', () => {
  const section = (fields: Partial<ChatSection>) => fields as ChatSection;
  // Answers for an app first and for a person second, so [true, false] means apps only.
  const accepts = (fields: Partial<ChatSection>) =>
    [true, false].map((isApp) => canSectionReceive(section(fields), isApp));
  expect(accepts({ isAppsSection: true, isDefault: true })).toEqual([true, false]);
  expect(accepts({ isDefault: true })).toEqual([false, true]);
  expect(accepts({ isDefault: false })).toEqual([true, true]);
  expect(canSectionReceive(undefined, true)).toBe(true);
});

it('offers notification levels that fit the chat, and names the global one', () => {
  // A direct message gets no level for mentions, and without a global setting the last label names
  // 'All'.
  expect(notificationChoices(true).map(({ label }) => label)).toEqual([
    'All',
    'Nothing (muted)',
    'Use global default (All)',
  ]);
  expect(notificationChoices(false, 'JustMentions').at(-1)?.label).toBe('Use global default (Just Mentions)');
  expect([notificationKeyOf('SameAsChannel'), notificationKeyOf('NoMessages')]).toEqual(['inherit', 'none']);
});
