/*
 * Checks AudienceSource against stubbed stores: which spaces, channels, groups and people it
 * offers, how it words and sorts them, and whether loading touches the groups. The fixtures mix
 * entries that belong in the lists with ones that must be left out. The start function puts them
 * behind the facades and hands back the source with its two load spies.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { AudienceEntry } from '@client/orgs/audience/audience-entry';
import { UserGroupsFacade } from '@client/orgs/groups/user-groups.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';

import { HalvioDataState } from '../screen-state/halvio-data-state';
import { HalvioFacade } from '../store/halvio-facade';
import { member } from '../testing/chat-page';
import { AudienceSource } from './audience-source';

const ended = { endedDateTime: '2026-01-01T00:00:00.000Z' };
/**
 * The first space has three memberships, one of them ended, hence "2 members". The second is not
 * offered because the person's own membership has ended, although ann's is live.
 */
const spaces = [
  { id: 'product', name: 'product', memberships: [member('me'), member('ann'), member('ben', ended)] },
  { id: 'former', name: 'Former', memberships: [member('me', ended), member('ann')] },
  { id: 'alone', name: 'Alone', memberships: [member('me')] },
];
/**
 * The second channel's space is missing from spaceMap, so its description is only "Channel".
 */
const channels = [
  { id: 'news', name: 'news', type: 'Public', spaceId: 'product' },
  { id: 'lost', name: 'lost', type: 'Private', spaceId: 'not loaded' },
];
const groups = [
  { id: 'crew', name: 'Crew', groupType: 'Static', userCount: 0 },
  { id: 'guests', name: 'Guests', groupType: 'GuestDerived', userCount: 3 },
];
const active = { userType: 'Internal', status: 'active' };
/**
 * New fails on status and Bot on userType, which leaves three. Kay is both guest and connected,
 * and the expected text shows that connected wins.
 */
const users = [
  { id: 'zoe', displayName: 'Zoe', ...active, isGuestUser: true, jobTitle: 'Auditor' },
  { id: 'ann', displayName: 'ann', ...active },
  { id: 'kay', displayName: 'Kay', ...active, isGuestUser: true, isConnectedUser: true },
  { id: 'new', displayName: 'New', ...active, status: 'invited' },
  { id: 'bot', displayName: 'Bot', ...active, userType: 'IntegrationBot' },
];

function start(hasGroups: boolean) {
  const loadGroups = vi.fn(() => Promise.resolve());
  // Rejects so that ensureLoaded runs against a failing load; a rejection it left uncaught would
  // surface as an unhandled error in the run.
  const loadAllUsers = vi.fn(() => Promise.reject(new Error('offline')));
  const spaceMap = signal(new Map(spaces.map((space) => [space.id, space])));
  const stores = [
    [AuthFacade, { currentUserId: signal('me') }],
    [LaunchDarklyFacade, { hasFlag: () => signal(hasGroups) }],
    [HalvioFacade, { spaces: signal(spaces), spaceMap }],
    [HalvioDataState, { mentionableChannels: signal(channels) }],
    [UserGroupsFacade, { sortedGroups: signal(groups), loadGroups }],
    [UsersFacade, { users: signal(users), loadAllUsers }],
  ] as const;
  TestBed.configureTestingModule({
    providers: stores.map(([provide, useValue]) => ({ provide, useValue })),
  });
  // Must follow the configuration of the providers, since the source injects its facades while it
  // is being built.
  return { source: TestBed.inject(AudienceSource), loadGroups, loadAllUsers };
}

const shown = (entries: readonly AudienceEntry[]) =>
  entries.map(({ name, description }) => `${name}: ${description}`);

it('offers what the person belongs to, and everybody who works here', () => {
  const { source } = start(true);
  expect(shown(source.spaces())).toEqual(['Alone: Space · 1 member', 'product: Space · 2 members']);
  expect(shown(source.channels())).toEqual(['news: Channel · product', 'lost: Channel']);
  expect(shown(source.userGroups())).toEqual(['Crew: User group · 0 members']);
  expect(shown(source.people())).toEqual(['ann: Person', 'Kay: Connected user', 'Zoe: Guest · Auditor']);
});

it.each([true, false])('leaves groups alone unless the org has them (%s)', (hasGroups) => {
  const { source, loadGroups, loadAllUsers } = start(hasGroups);
  source.ensureLoaded();
  expect(loadAllUsers).toHaveBeenCalledOnce();
  // Number turns the flag into the expected count: one load and one group with it, none without.
  expect(loadGroups).toHaveBeenCalledTimes(Number(hasGroups));
  expect(source.userGroups()).toHaveLength(Number(hasGroups));
});
