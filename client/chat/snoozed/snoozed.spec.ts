import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { CurrentUserGroupsFacade } from '@client/orgs/groups/current-user-groups.facade';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { HalvioOnlineUserFacade } from '@client/orgs/presence/halvio-online-user.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ChatMembership, InternalChat } from '@common/protocol/chat-records';

import { ChannelMentionGroupsFacade } from '../mentions/channel-mention-groups.facade';
import { DndCheckService } from './dnd-check.service';
import { DndDecisionCache } from './dnd-decision-cache';
import { ForceNotificationPermissionService } from './force-notification-permission.service';

const settings = signal<object | undefined>(undefined);
const people = new Map([
  ['me', { id: 'me', displayName: 'Me', isOwner: false, isAdmin: true }],
  ['ben', { id: 'ben', fullName: 'Ben' }],
  ['mara', { id: 'mara', email: 'mara@northwind.example' }],
]);
/** Everybody has snoozed except Lea; only Ben is online. */
const status = new Map(
  ['me', 'ben', 'mara', 'gone', 'tom', 'lea'].map((id) => [
    id,
    { isSnoozed: id !== 'lea', isOnline: id === 'ben' },
  ]),
);
const member = (id: string, more: object = {}) =>
  ({ user: { id, isActive: true }, ...more }) as ChatMembership;
const members = [
  member('me'),
  member('ben'),
  member('mara', { viaUserGroups: [{ id: 'design' }] }),
  member('lea'),
  { ...member('gone'), endedDateTime: '2026-01-01' },
  member('tom', { user: { id: 'tom', isActive: false } }),
];
const channel = { id: 'c', type: 'Public' } as InternalChat;

beforeEach(() => {
  settings.set(undefined);
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthFacade, useValue: { currentUserId: signal('me') } },
      { provide: HalvioOnlineUserFacade, useValue: { onlineStatus: signal(status) } },
      { provide: UsersFacade, useValue: { usersMap: signal(people) } },
      { provide: UserGroupsFacade, useValue: { groupMembershipsMap: signal(new Map()) } },
      { provide: CurrentUserGroupsFacade, useValue: { groupIds: signal(new Set(['release'])) } },
      { provide: ChannelMentionGroupsFacade, useValue: { channelGroupsMap: signal(new Map()) } },
      { provide: OrgsFacade, useValue: { forceNotificationSettings: settings } },
    ],
  });
});

it.each<[string, Partial<InternalChat>, string[]]>([
  ['Hello', {}, []],
  ['Hello', { type: 'Direct' }, ['ben', 'mara']],
  ['<@channel> lunch', {}, ['ben', 'mara']],
  ['<@here> lunch', {}, ['ben']],
  ['<@mara|Mara> and <@me|Me>, <@lea|Lea>, <@mara|Mara>', {}, ['mara']],
  ['<@usergroup:design|Design>', {}, ['mara']],
  ['[{"insert":{"mention":{"denotationChar":"@","id":"ben","value":"Ben"}}}]', {}, ['ben']],
])('"%s" in %j would disturb %j', (text, chat, expected) => {
  const found = TestBed.inject(DndCheckService).checkDndUsers(text, { ...channel, ...chat }, members);
  expect(found.map(({ userId }) => userId)).toEqual(expected);
});

it.each([
  [undefined, false],
  [{ forceNotificationUserGroups: ['OrgOwners'] }, false],
  [{ forceNotificationUserGroups: ['OrgOwners', 'OrgAdmins'] }, true],
  [{ forceNotificationUserGroups: ['SpecificUsers'], forceNotificationUserIds: ['ben'] }, false],
  [{ forceNotificationUserGroups: ['SpecificUsers'], forceNotificationUserGroupIds: ['release'] }, true],
])('with the settings %j an admin may notify all the same: %s', (chosen, expected) => {
  settings.set(chosen && { forceNotificationUserIds: [], forceNotificationUserGroupIds: [], ...chosen });
  expect(TestBed.inject(ForceNotificationPermissionService).canForceNotify(members)).toBe(expected);
});

describe('a decision', () => {
  const ben = { userId: 'ben', displayName: 'Ben', avatarColor: 0 };
  const mara = { userId: 'mara', displayName: 'Mara', avatarColor: 0 };

  beforeEach(() => vi.useFakeTimers());
  afterEach(() => vi.useRealTimers());

  it('holds for the same people until ten minutes after its last use', () => {
    const cache = TestBed.inject(DndDecisionCache);
    cache.setDecision('c', [ben, mara], 'send_normally');
    vi.advanceTimersByTime(599_999);
    expect(cache.getDecision('c', [mara, ben])).toBe('send_normally');
    vi.advanceTimersByTime(599_999);
    expect(cache.getDecision('c', [ben, mara])).toBe('send_normally');
    vi.advanceTimersByTime(600_000);
    expect(cache.getDecision('c', [ben, mara])).toBeUndefined();
  });

  it('ends when others are concerned, and with the session', () => {
    const cache = TestBed.inject(DndDecisionCache);
    cache.setDecision('c', [ben, mara], 'force_notify');
    expect(cache.getDecision('c', [ben])).toBeUndefined();
    expect(cache.getDecision('c', [ben, mara])).toBeUndefined();
    cache.setDecision('c', [ben], 'force_notify');
    TestBed.inject(ServiceBus).publish('ResetData');
    expect(cache.getDecision('c', [ben])).toBeUndefined();
  });
});
