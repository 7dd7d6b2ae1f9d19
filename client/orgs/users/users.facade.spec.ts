/*
 * Drives the facade through a simulated signed-in page. Tests call its methods, push socket
 * messages or publish bus events, then answer the captured HTTP requests by hand and read the
 * signals. Nothing is answered until a test flushes it, so the order of pass, push and flush
 * decides which race is played out. Most tests start from a page where Ann's record is already
 * there, which keeps her first search out of their expectations.
 */
import { TestBed } from '@angular/core/testing';

import { ME, person, startSignedIn } from '../testing/signed-in-page';
import { UsersFacade } from './users.facade';

const SEARCH = 'users/search';

function start() {
  const page = startSignedIn();
  const users = TestBed.inject(UsersFacade);
  return {
    ...page,
    users,
    /** Answers the waiting searches with the people who exist, and gives the ids that were asked for. */
    answerSearch: async (exists: (id: string) => boolean = () => true) => {
      // Gives one array per request: [] means that no search was waiting, [['a', 'b']] that a
      // single one asked for two people.
      const asked = page.requests(SEARCH).map((request) => {
        const { userIds } = request.request.body as { userIds: string[] };
        request.flush(userIds.filter(exists).map((id) => person(id)));
        return userIds;
      });
      await page.pass();
      return asked;
    },
    refuseSearch: async (status: number) => {
      // Refuses the first waiting search only, and does nothing if there is none.
      const [request] = page.requests(SEARCH);
      request?.flush(null, { status, statusText: 'no' });
      await page.pass();
    },
  };
}

type Page = ReturnType<typeof start>;

/** A page that has loaded Ann's own record. */
async function startLoaded(): Promise<Page> {
  const page = start();
  // Ids are gathered for 100 ms before a search goes out, so the one for Ann can't be answered
  // earlier.
  await page.pass(100);
  await page.answerSearch();
  return page;
}

afterEach(() => {
  // Timers and mocks are global and would otherwise outlive the test that replaced them.
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('loading people by id', () => {
  it('asks once for all that parts of the screen ask for within 100 ms of each other', async () => {
    const { users, pass, answerSearch } = await startLoaded();
    users.loadUsersByIds(['a', 'b', ME]);
    await pass(50);
    users.loadUsersByIds(['b', 'c']);
    await pass(50);
    users.loadUsersByIds(['a', 'c']);
    // The wait runs from the last call that brought a new id. That was 'c' at 50 ms, so the search
    // leaves at 150 ms, and the call at 100 ms, whose ids were both queued, doesn't delay it. Ann
    // is left out because her record is known.
    await pass(49);
    await expect(answerSearch()).resolves.toEqual([]);
    await pass(1);
    await expect(answerSearch()).resolves.toEqual([['a', 'b', 'c']]);
    users.loadUsersByIds(['a', 'b', 'c']);
    await pass(100);
    await expect(answerSearch()).resolves.toEqual([]);
  });

  it('calls nobody deleted before the service has said so', async () => {
    const { users, pass, answerSearch } = await startLoaded();
    users.loadUsersByIds(['gone']);
    await pass(100);
    expect(users.attemptedUserIdsMap().has('gone')).toBe(false);
    // The answer lacks the id that was asked for. Being attempted without having a record is what
    // marks a person as deleted.
    await answerSearch(() => false);
    expect(users.attemptedUserIdsMap().has('gone')).toBe(true);
    expect(users.usersMap().has('gone')).toBe(false);
  });

  it.each([429, 500, 503])('asks again after a %i, without calling anybody deleted', async (status) => {
    const { users, pass, answerSearch, refuseSearch, feedback } = await startLoaded();
    users.loadUsersByIds(['a']);
    await pass(100);
    // The time allowed doubles after each refusal, 15 s in all, and the search answered after the
    // loop is the fifth. Until then the id must not count as attempted, or the person would read
    // as deleted.
    for (const delay of [1000, 2000, 4000, 8000]) {
      await refuseSearch(status);
      expect(users.attemptedUserIdsMap().has('a')).toBe(false);
      await pass(delay);
    }
    await expect(answerSearch()).resolves.toEqual([['a']]);
    expect(users.usersMap().get('a')?.displayName).toBe('Name of a');
    // Four refusals of the same search are reported to the user once.
    expect(feedback.errors).toHaveLength(1);
  });

  it('asks again after an outage for those who were given up', async () => {
    const { users, bus, pass, answerSearch, refuseSearch } = await startLoaded();
    users.loadUsersByIds(['a']);
    await pass(100);
    // The fifth refusal is the last: nothing follows it, hence the delay of 0.
    for (const delay of [1000, 2000, 4000, 8000, 0]) {
      await refuseSearch(503);
      await pass(delay);
    }
    bus.publish('BackOnline');
    await pass(100);
    // Ann is read again after the outage too, so this search needn't be the only one.
    await expect(answerSearch()).resolves.toContainEqual(['a']);
  });

  it('takes a refusal for an answer', async () => {
    const { users, pass, refuseSearch } = await startLoaded();
    users.loadUsersByIds(['a']);
    await pass(100);
    // A 403 won't change by asking again, so it settles the id at once, unlike the statuses that
    // are retried.
    await refuseSearch(403);
    expect(users.attemptedUserIdsMap().has('a')).toBe(true);
  });

  it('insists on people who were just added, also on one who had been deleted', async () => {
    const { users, push, pass, answerSearch } = await startLoaded();
    // Marks the id as deleted, which would make an ordinary load skip it. The next message has to
    // lift that mark.
    push({ type: 'UserDeleted', userId: 'new', orgId: 'org-1' });
    push({ type: 'UsersAdded', userIds: ['new', 'known'] });
    await pass(100);
    await expect(answerSearch((id) => id === 'known')).resolves.toEqual([['new', 'known']]);
    // The service may announce people before its search finds them. Only the missing one is asked
    // for again, after growing waits, and meanwhile isn't shown as deleted.
    for (const delay of [1000, 2000, 4000]) {
      await pass(delay);
      await expect(answerSearch(() => false)).resolves.toEqual([['new']]);
      expect(users.attemptedUserIdsMap().has('new')).toBe(false);
    }
    await pass(8000);
    await answerSearch();
    expect(users.usersMap().has('new')).toBe(true);
  });
});

describe('the people of another org', () => {
  it('never arrive in this one, however slow the answers', async () => {
    const { users, pass, bus, enterOrg, requests, answerSearch } = await startLoaded();
    users.loadUsersByIds(['old']);
    await pass(100);
    users.loadUsersByIds(['queued']);
    const everybody = users.loadAllUsers();
    // Two requests of the first org are under way: the search for 'old' and the list of everybody.
    // 'queued' is still waiting for its 100 ms and has no request yet.
    const slow = [...requests(SEARCH), ...requests('/users')];
    expect(slow).toHaveLength(2);

    bus.publish('ResetData');
    enterOrg('org-2');
    bus.publish('RefreshData');
    void users.loadAllUsers();
    const [fresh] = requests('/users');
    // The answers for org-1 come when org-2 is already current. They must be dropped, yet the
    // promise of the old call still has to settle, or the next line would hang.
    slow.forEach((request) => request.flush([person('old')]));
    await everybody;
    await pass(100);
    // Only Ann is asked for, so the id queued in the first org was discarded with it.
    await expect(answerSearch()).resolves.toEqual([[ME]]);
    expect([...users.usersMap().keys()]).toEqual([ME]);
    // The old list must not mark the new org as loaded; only the answer to its own request does.
    expect(users.loadedAllUsers()).toBe(false);
    fresh?.flush([person('new')]);
    await pass();
    expect([...users.usersMap().keys()]).toEqual([ME, 'new']);
    expect(users.loadedAllUsers()).toBe(true);
  });
});

describe('loading everybody', () => {
  it('is one request for all who ask, and one more when forced', async () => {
    const { users, requests, pass } = await startLoaded();
    // While a list is under way even a forced call joins it. Force matters once everybody is
    // loaded, as the calls further down show.
    const both = [users.loadAllUsers(), users.loadAllUsers(true)];
    expect(users.loadingAllUsers()).toBe(true);
    const [request, ...others] = requests('/users');
    expect(others).toEqual([]);
    request?.flush([person('a')]);
    await Promise.all(both);
    expect(users.loadingAllUsers()).toBe(false);
    await users.loadAllUsers();
    expect(requests('/users')).toEqual([]);
    void users.loadAllUsers(true);
    expect(requests('/users')).toHaveLength(1);
    await pass();
  });

  it('undoes nothing that events have told meanwhile', async () => {
    const { users, requests, push, pass, answerSearch } = await startLoaded();
    users.loadUsersByIds(['renamed', 'gone']);
    await pass(100);
    await answerSearch();
    const loading = users.loadAllUsers();
    push({ type: 'UserUpdated', userId: 'renamed', fullName: 'Ada' });
    push({ type: 'UserDeleted', userId: 'gone', orgId: 'org-1' });
    // This answer is older than the two events: it still has the former name and the deleted
    // person. The events win, and only 'other' is taken as new. Ann keeps her record although the
    // list lacks her.
    requests('/users')[0]?.flush([person('renamed'), person('gone'), person('other')]);
    await loading;
    expect([...users.userNameMap().values()].sort()).toEqual(['Ada', 'Name of other', `Name of ${ME}`]);
  });
});

describe('after an outage', () => {
  it('people stay until they are read again, in slices, and who is gone reads as deleted', async () => {
    const { users, bus, pass, answerSearch } = await startLoaded();
    // With Ann these are 250 people, which makes slices of 100, 100 and 50.
    const ids = Array.from({ length: 249 }, (_, index) => `u${index}`);
    users.loadUsersByIds(ids);
    await pass(100);
    await answerSearch();
    const before = users.usersMap().get('u7');
    bus.publish('BackOnline');
    await pass();
    // The very same object is still there, so the screen doesn't go blank while people are read
    // again.
    expect(users.usersMap().get('u7')).toBe(before);
    const sizes = [];
    // Three rounds are enough whether the slices go out together or one after the other.
    for (let slice = 0; slice < 3; slice++) {
      sizes.push(...(await answerSearch((id) => id !== 'u8')).map(({ length }) => length));
    }
    expect(sizes).toEqual([100, 100, 50]);
    expect(users.usersMap().has('u8')).toBe(false);
    expect(users.attemptedUserIdsMap().has('u8')).toBe(true);
    // Of 250 people only u8 is gone.
    expect(users.usersMap().size).toBe(249);
  });

  it('everybody is loaded again where everybody was wanted, without asking for the same people twice', async () => {
    const { users, bus, pass, requests, answerSearch } = await startLoaded();
    const tooLate = users.loadAllUsers();
    const [slow] = requests('/users');
    bus.publish('BackOnline');
    await pass();
    // This request was sent before the connection came back, so its answer may be out of date and
    // is ignored. The list requested afterwards counts.
    slow?.flush([person('stale')]);
    await pass();
    expect(users.usersMap().has('stale')).toBe(false);
    requests('/users')[0]?.flush([person(ME), person('a')]);
    await tooLate;
    expect(users.loadedAllUsers()).toBe(true);
    // Ann came with the list, so no search for her is needed.
    await expect(answerSearch()).resolves.toEqual([]);
  });
});

describe('what the socket tells', () => {
  it('a changed profile goes into the record and to the copies of it', async () => {
    const { users, push, bus, requests, pass } = await startLoaded();
    const told: unknown[] = [];
    bus.on('UserUpdated').subscribe((update) => told.push(update));
    const avatar = users.identityAvatarMap().get(ME);
    // There is no record of this person here, but the event still has to reach those who hold
    // copies.
    push({ type: 'UserUpdated', userId: 'a', fullName: 'Ada' });
    // Ann's avatar stays the same object when somebody else changes, so whatever shows it needn't
    // render again.
    expect(users.identityAvatarMap().get(ME)).toBe(avatar);
    push({ type: 'UserUpdated', userId: ME, fullName: 'Ann Keller', nickname: 'Annie' });
    expect(users.currentUser()).toMatchObject({ fullName: 'Ann Keller', displayName: 'Ann Keller' });
    expect(users.identityAvatarMap().get(ME)?.name).toBe('Ann Keller');
    expect(told).toHaveLength(2);
    expect(told[0]).not.toHaveProperty('email');

    // The preference arrives after the names were worked out, so the display name has to change
    // from full name to nickname without another message.
    requests('person/settings')[0]?.flush({ nameDisplayPreference: 'Nickname' });
    await pass();
    expect(users.currentUser()?.displayName).toBe('Annie');
  });

  it('only an active status shows', async () => {
    const { users, push, pass, answerSearch } = await startLoaded();
    users.loadUsersByIds(['a']);
    await pass(100);
    await answerSearch();
    push({ type: 'UserStatusUpdated', userId: 'a', statusId: '1', status: 'Active', statusText: 'Lunch' });
    expect(users.usersMap().get('a')?.currentStatus).toMatchObject({ id: '1', statusText: 'Lunch' });
    push({ type: 'UserStatusUpdated', userId: 'a', statusId: '1', status: 'Expired' });
    expect(users.usersMap().get('a')?.currentStatus).toBeUndefined();
  });

  it.each([
    ['removed from another org', 'UserDeleted', 'RemoveOrg', 'org-2', ['org-2']],
    ['added to another org', 'UserAdded', 'AddOrg', 'org-2', ['org-2']],
    ['added to this org', 'UserAdded', 'AddOrg', 'org-1', []],
  ] as const)('Ann was %s', async (_, type, event, orgId, expected) => {
    const { push, bus } = await startLoaded();
    const orgIds: string[] = [];
    bus.on(event).subscribe((id) => orgIds.push(id));
    // A person has a different user id in each org, so Ann is recognized by her email, and only if
    // the org isn't the current one.
    push({ type, userId: 'other', email: 'member-ann@northwind.example', orgId });
    expect(orgIds).toEqual(expected);
  });

  it('whoever is removed from the org is signed out, and learns why', async () => {
    const { push, events, pass, feedback } = await startLoaded();
    push({ type: 'UserDeleted', userId: ME, orgId: 'org-1' });
    await pass();
    expect(events).toContain('Logout');
    // No org has been loaded on this page, so the text falls back to 'this organization'.
    expect(feedback.alerts).toEqual(['You are no longer a member of this organization.']);
  });
});

describe('changing a profile', () => {
  it('shows at once, and takes back only what was refused and has not changed since', async () => {
    const { users, push, pass, requests } = await startLoaded();
    const shown = () => {
      const { nickname, jobTitle, location } = users.usersMap().get(ME) ?? {};
      return { nickname, jobTitle, location };
    };
    const update = users.updateUser(ME, { nickname: 'Annie', jobTitle: 'Lead' });
    // The expectation is attached before the refusal comes, otherwise the rejection would be
    // reported as unhandled.
    const isRefused = expect(update).rejects.toBeDefined();
    await pass();
    expect(shown()).toMatchObject({ nickname: 'Annie', jobTitle: 'Lead' });

    // An admin has changed other fields and one of these.
    push({ type: 'UserUpdated', userId: ME, nickname: 'Annie', jobTitle: 'Boss', location: 'Basel' });
    const [request] = requests(`users/${ME}`);
    expect(request?.request.body).toEqual({ nickname: 'Annie', jobTitle: 'Lead' });
    request?.flush(null, { status: 400, statusText: 'no' });
    await isRefused;
    // The nickname still has the value that was sent and goes back to undefined. The job title is
    // no longer 'Lead' and the location was never part of the update, so both stay.
    expect(shown()).toEqual({ nickname: undefined, jobTitle: 'Boss', location: 'Basel' });
  });
});
