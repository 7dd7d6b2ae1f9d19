/*
 * Checks both group facades against a fake signed-in page, whose helpers answer requests, push
 * socket events and let time pass. The first suite covers the org's groups with their members and
 * counts, the second the ids of the person's own groups. Requests are answered by hand, so the
 * tests choose the order in which answers arrive and can stage races.
 */
import { TestBed } from '@angular/core/testing';

import { UserGroup } from '@common/protocol/people-records';

import { ME, startSignedIn } from '../testing/signed-in-page';
import { CurrentUserGroupsFacade } from './current-user-groups.facade';
import { UserGroupsFacade } from './user-groups.facade';

/**
 * Every group counts 2 people unless a test says otherwise; the counts expected below build on
 * that.
 */
const group = (id: string, fields: Partial<UserGroup> = {}): UserGroup => ({
  id,
  orgId: 'org-1',
  name: id,
  groupType: 'Static',
  userCount: 2,
  ...fields,
});

// Undoes fake timers and spies, so that no test passes them on to the next.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('the groups of the org', () => {
  async function start(...groups: UserGroup[]) {
    const page = startSignedIn();
    const facade = TestBed.inject(UserGroupsFacade);
    // Not awaited yet: the promise can settle only after the request has been answered on the next
    // line.
    const loading = facade.loadGroups();
    page.requests('/userGroups')[0]?.flush(groups);
    await loading;
    const members = () =>
      facade
        .groupMembershipsMap()
        .get('a')
        ?.memberships.map(({ userId }) => userId);
    // Works on group "a" alone, like members(), and likewise answers the request before it waits.
    const loadMembers = async (...userIds: string[]) => {
      const loadingMembers = facade.loadGroupMemberships('a');
      page.requests('/memberships')[0]?.flush(userIds.map((userId) => ({ userId })));
      await loadingMembers;
    };
    return { ...page, facade, members, loadMembers };
  }

  it('load once for all who ask, and a forced load wins over the one under way', async () => {
    const { facade, requests, pass } = await start(group('a'));
    await facade.loadGroups();
    expect(requests('/userGroups')).toEqual([]);
    // Each of the two callers notes which groups are there at the moment its own promise resolves.
    const shown = [facade.loadGroups(true), facade.loadGroups(true)].map(async (loading) => {
      await loading;
      return [...facade.groupsMap().keys()];
    });
    // One request at a time is open. The second appears once the first is answered, and even the
    // first caller has to see "newer", not "older".
    for (const name of ['older', 'newer']) {
      const [request, ...others] = requests('/userGroups');
      expect(others).toEqual([]);
      request?.flush([group(name)]);
      await pass();
    }
    await expect(Promise.all(shown)).resolves.toEqual([['newer'], ['newer']]);
  });

  it('that went during an outage take their members with them, without a word', async () => {
    const { facade, requests, bus, loadMembers, pass, feedback } = await start(group('a'));
    await loadMembers('1');
    bus.publish('BackOnline');
    // Coming back online throws nothing away by itself; the members go when the new list arrives
    // without their group.
    expect(facade.groupMembershipsMap().size).toBe(1);
    requests('/userGroups')[0]?.flush([group('b')]);
    await pass();
    expect(requests('/memberships')).toEqual([]);
    expect([facade.groupMembershipsMap().size, feedback.errors]).toEqual([0, []]);
  });

  it('lose both people whom two quick clicks remove', async () => {
    const { facade, requests, members, loadMembers, pass } = await start(group('a'));
    await loadMembers('1', '2', '3');
    // Neither call is awaited, so both requests are open together. Answering them in reverse shows
    // that neither removal restores the person whom the other took out.
    void facade.removeMember('a', '1');
    void facade.removeMembers('a', ['2']);
    const both = requests('/memberships');
    expect(both.map(({ request }) => request.body as unknown)).toEqual([
      { userIds: ['1'] },
      { userIds: ['2'] },
    ]);
    both.toReversed().forEach((request) => request.flush(null));
    await pass();
    expect(members()).toEqual(['3']);
    // 3 loaded members less 2 make 1. Counting down from the 2 of the fixture would give 0.
    expect(facade.groupsMap().get('a')?.userCount).toBe(1);
  });

  it('count anew 1 s after the last of several changes', async () => {
    const { facade, requests, push, members, loadMembers, pass } = await start(group('a'), group('b'));
    await loadMembers('1', '2');
    // "2" is a member already and must not be doubled: 1, 2 becomes 2, 3. The later event repeats
    // "3" and adds "4", which gives 2, 3, 4.
    push({
      type: 'UserGroupMembershipChanged',
      groupId: 'a',
      addedUserIds: ['2', '3'],
      removedUserIds: ['1'],
    });
    await pass(900);
    push({ type: 'UserGroupMembershipChanged', groupId: 'a', addedUserIds: ['3', '4'] });
    push({ type: 'UserGroupMembershipChanged', groupId: 'b', removedUserIds: ['7', '8', '9'] });
    expect(members()).toEqual(['2', '3', '4']);
    // The members of "b" aren't loaded, so its count is reckoned from the event: 2 less 3 stops at
    // 0.
    expect(facade.groups().map(({ userCount }) => userCount)).toEqual([3, 0]);
    // By now 1899 ms have passed since the first change but 999 since the last, so each change
    // starts the wait afresh.
    await pass(999);
    expect(requests('/userGroups/a')).toEqual([]);
    await pass(1);
    // The events say nothing of guests; that number comes with the recount.
    requests('/userGroups/a')[0]?.flush(group('a', { userCount: 3, guestUserCount: 1 }));
    await pass();
    expect(facade.groupsMap().get('a')?.guestUserCount).toBe(1);
  });

  it('are made even when reading the new one back fails', async () => {
    const { facade, http, feedback, pass } = await start();
    // Creating takes two requests: a POST, whose Location header ends in the new id, and a GET for
    // the group itself. Here the GET fails, yet the id is returned and success is reported.
    const creating = facade.createGroup('Cooks', 'fire', 3);
    http
      .expectOne(({ method }) => method === 'POST')
      .flush(null, { status: 204, statusText: 'No Content', headers: { Location: '/userGroups/new' } });
    await pass();
    http.expectOne(({ url }) => url.endsWith('/new')).flush(null, { status: 500, statusText: 'Oh' });
    await expect(creating).resolves.toBe('new');
    expect(feedback.successes).toEqual(['Group created']);
  });

  it('follow the socket', async () => {
    const { facade, push } = await start(group('a', { iconEmoji: 'rocket', iconColor: 4 }));
    const names = facade.groupNamesMap();
    // The event leaves out iconEmoji, so "rocket" stays, while the colour 0 has to replace 4
    // although it is falsy.
    push({ type: 'UserGroupUpdated', groupId: 'a', name: 'a', iconColor: 0 });
    expect(facade.groupsMap().get('a')).toMatchObject({ iconEmoji: 'rocket', iconColor: 0 });
    // The very same map is expected, as the name in the event is the old one.
    expect(facade.groupNamesMap()).toBe(names);
    const created = { groupId: 'B', orgId: 'org-1', name: 'B', groupType: 'Static' } as const;
    push({ type: 'UserGroupCreated', ...created });
    push({ type: 'UserGroupCreated', ...created, groupId: '0', name: 'b' });
    // People from connected orgs aren't told how many belong to a group.
    push({ type: 'UserGroupCreated', ...created, groupId: 'C', name: 'C', userCount: null });
    ['B', 'C'].forEach((groupId) =>
      push({ type: 'UserGroupMembershipChanged', groupId, addedUserIds: [ME] }),
    );
    // By name the order is a, b, B, C, whereas a plain comparison of characters would put the
    // capitals first. B had no count and now has 1, but the unknown count of C stays null instead
    // of turning into 1.
    expect(facade.sortedGroups().map(({ id, userCount }) => [id, userCount])).toEqual([
      ['a', 2],
      ['0', 0],
      ['B', 1],
      ['C', null],
    ]);
    push({ type: 'UserGroupDeleted', groupId: 'B' });
    expect(facade.groupNamesMap().has('B')).toBe(false);
    expect(facade.groupMembershipsMap().has('B')).toBe(false);
  });
});

describe('the groups of the signed-in person', () => {
  // Doesn't call load(): pass() gives the facade's own effect the chance to send the request.
  async function start() {
    const page = startSignedIn();
    const facade = TestBed.inject(CurrentUserGroupsFacade);
    await page.pass();
    return { ...page, facade, ids: () => [...facade.groupIds()] };
  }

  it('load by themselves in each org; the answer of the former one is dropped', async () => {
    const { ids, requests, enterOrg, pass } = await start();
    // Held back until org-2 has its answer, so that the older answer comes last and would win if
    // it weren't dropped.
    const [slow] = requests('/userGroups');
    enterOrg('org-2');
    await pass();
    requests('/userGroups')[0]?.flush(['two']);
    slow?.flush(['one']);
    await pass();
    expect(ids()).toEqual(['two']);
  });

  it('follow the socket, and stay through an outage', async () => {
    const { ids, requests, push, bus, pass } = await start();
    requests('/userGroups')[0]?.flush(['a', 'b']);
    await pass();
    // Being in both lists counts as joining, so "c" is added. Then "a" goes, while somebody else's
    // leaving and an unknown group change nothing: a, b becomes b, c.
    push({ type: 'UserGroupMembershipChanged', groupId: 'c', addedUserIds: [ME], removedUserIds: [ME] });
    push({ type: 'UserGroupMembershipChanged', groupId: 'a', removedUserIds: [ME] });
    push({ type: 'UserGroupMembershipChanged', groupId: 'b', removedUserIds: ['somebody else'] });
    push({ type: 'UserGroupDeleted', groupId: 'unknown' });
    expect(ids()).toEqual(['b', 'c']);
    bus.publish('BackOnline');
    // Still the old ids, as the new answer isn't there yet. When it comes it replaces the whole
    // set, and "c" goes.
    expect(ids()).toEqual(['b', 'c']);
    await pass();
    requests('/userGroups')[0]?.flush(['b']);
    await pass();
    expect(ids()).toEqual(['b']);
  });
});
