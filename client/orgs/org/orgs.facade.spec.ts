/*
 * Tests the facade of the orgs on a signed-in test page, where requests stay open until a test
 * answers them. Tests publish bus events or push socket events, let time pass with `pass`, and
 * then check what was requested, stored, published or asked. The last groups replace methods of
 * `AuthFacade`, `Router` or the feedback to steer the check of a changed security policy and the
 * switch of orgs.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BusEventName } from '@client/core/bus/service-bus';
import { Org } from '@common/protocol/people-records';

import { startSignedIn } from '../testing/signed-in-page';
import { withOrgUpdate } from './org-update';
import { OrgsFacade } from './orgs.facade';

const NORTHWIND: Org = { id: 'org-1', name: 'Northwind', stytchOrgId: 'vendor-1', zibUserId: 'zib' };
const LANTERN: Org = { id: 'org-2', name: 'Lantern', stytchOrgId: 'vendor-2' };

/**
 * Injecting the facade already makes it ask for connections and apps, so those two requests are
 * open when a test begins. Of the bus, three events are recorded, in the order in which they come.
 */
function start() {
  const page = startSignedIn();
  const orgs = TestBed.inject(OrgsFacade);
  const published: [BusEventName, unknown][] = [];
  for (const name of ['LoadUsersByIds', 'OrgSwitchInitiated', 'CloseAdminPanel'] as const) {
    page.bus.on(name).subscribe((payload) => published.push([name, payload]));
  }
  // Answers the open requests for connections and apps, and resolves to the number of requests for
  // connections. With none open it answers nothing and gives 0. `appsStatus` lets the apps fail
  // while the connections succeed.
  const answerBoth = async (appsStatus = 200) => {
    const [connections, ...more] = page.requests('/externalConnections');
    connections?.flush([]);
    const [apps] = page.requests('/integrations');
    apps?.flush(appsStatus === 200 ? [] : null, { status: appsStatus, statusText: 'x' });
    await page.pass();
    return [connections, ...more].filter(Boolean).length;
  };
  // The promise is awaited after the answers, since it can't settle before them.
  const loadOrgs = async (...list: Org[]) => {
    const loading = orgs.initializeRightNavData();
    page.requests('/orgs')[0]?.flush(list);
    page.requests('/needsAttention')[0]?.flush([]);
    await loading;
  };
  return { ...page, orgs, published, answerBoth, loadOrgs };
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('loading', () => {
  it('takes connections and apps once, and again after a failure of either', async () => {
    const { bus, answerBoth } = start();
    // The first round comes from the constructor. The apps fail in it, so `SocketConnected` reads
    // both lists again, although the connections were fine.
    await expect(answerBoth(500)).resolves.toBe(1);
    bus.publish('SocketConnected');
    await expect(answerBoth()).resolves.toBe(1);
    bus.publish('SocketConnected');
    // Nothing has failed now, so another `SocketConnected` requests nothing. `TokenReceived` below
    // forces a new read all the same.
    await expect(answerBoth()).resolves.toBe(0);
    bus.publish('TokenReceived', '/');
    await expect(answerBoth()).resolves.toBe(1);
  });

  it('brings the orgs with the right navigation, and asks for their bots', async () => {
    const { orgs, loadOrgs, published, requests } = start();
    expect(orgs.zibUserId()).toBeUndefined();
    expect(orgs.emojiUploadSettings()).toBeUndefined();
    await loadOrgs(NORTHWIND, LANTERN);
    expect(orgs.zibUserId()).toBe('zib');
    expect(orgs.emojiUploadSettings()?.groupsThatCanUploadEmojis).toBe('OrgOwnersAdminsOnly');
    // The second org has no `zibUserId` and adds nothing to the list of ids.
    expect(published).toEqual([['LoadUsersByIds', ['zib']]]);
    await orgs.initializeRightNavData();
    expect(requests('/orgs')).toEqual([]);
  });

  it('keeps the orgs through an outage; the next list says which are gone', async () => {
    const { orgs, loadOrgs, bus } = start();
    await loadOrgs(NORTHWIND, LANTERN);
    // After this event the same call reads the list again, unlike in the test above, and the
    // shorter answer replaces the two orgs held.
    bus.publish('BackOnline');
    expect(orgs.orgs()).toHaveLength(2);
    await loadOrgs(NORTHWIND);
    expect(orgs.orgs()).toEqual([NORTHWIND]);
  });

  it('lets nothing of the former org into the next one', async () => {
    const { orgs, bus, enterOrg, requests, pass } = start();
    // Taken out while still open, to be answered after the reset, when the other org has been
    // entered.
    const former = [...requests('/externalConnections'), ...requests('/integrations')];
    bus.publish('ResetData');
    enterOrg('org-2');
    bus.publish('TokenReceived', '/');
    former.forEach((request) => request.flush([{ id: 'of org 1' }]));
    await pass();
    expect(orgs.integrations()).toEqual([]);
    // This request was made for the second org, so its answer does count.
    requests('/externalConnections')[0]?.flush([{ id: 'of org 2' }]);
    await pass();
    expect([...orgs.externalConnectionMap().keys()]).toEqual(['of org 2']);
  });
});

// By the three rules, the missing `logoUrl` is removed, the `null` for `callRoomCreatorGroups`
// keeps `Members`, the `null` for `callRoomCreatorUserGroupIds` is stored, and the missing
// `userGroupIdsThatCanUploadEmojis` stays. `forceNotificationUserIds` becomes an empty list.
it('an update of the org follows three rules for what it leaves out', () => {
  const stored: Org = {
    ...NORTHWIND,
    logoUrl: '/logo',
    forceNotificationUserIds: ['1'],
    callRoomCreatorGroups: ['Members'],
    callRoomCreatorUserGroupIds: ['g'],
    userGroupIdsThatCanUploadEmojis: ['g'],
  };
  const update = {
    orgId: 'org-1',
    name: 'New',
    callRoomCreatorGroups: null,
    callRoomCreatorUserGroupIds: null,
  };
  // `toEqual` ignores properties that are `undefined`, so a field set to `undefined` counts as
  // removed.
  expect(withOrgUpdate(stored, update as unknown as Parameters<typeof withOrgUpdate>[1])).toEqual({
    ...NORTHWIND,
    name: 'New',
    forceNotificationUserIds: [],
    callRoomCreatorGroups: ['Members'],
    callRoomCreatorUserGroupIds: null,
    userGroupIdsThatCanUploadEmojis: ['g'],
  });
});

describe('a changed security policy', () => {
  // Each row gives the answers of `verifyToken` in turn and the number of dialogs expected. Three
  // changes in a row lead to two checks if the first answers `false`, and to one if it answers
  // `true`.
  it.each([
    ['is checked once more when it changed during the check', [false, false], 0],
    ['asks to sign in again when the session no longer satisfies it', [true], 1],
  ])('%s', async (_, results, dialogs) => {
    const verifyToken = vi.fn<AuthFacade['verifyToken']>();
    results.forEach((result) => verifyToken.mockResolvedValueOnce(result));
    const { push, pass, feedback, published } = start();
    Object.assign(TestBed.inject(AuthFacade), { verifyToken });
    const logout = vi.spyOn(TestBed.inject(AuthFacade), 'logout').mockResolvedValue();
    for (let change = 0; change < 3; change++) {
      push({ type: 'OrgSecurityPolicyUpdated' });
    }
    await pass();
    expect(verifyToken).toHaveBeenCalledTimes(results.length);
    expect(feedback.confirmations).toHaveLength(dialogs);
    expect(published).toHaveLength(dialogs);
    // The logout waits for 400 ms: it hasn't happened after 399 and has after one more. In the row
    // without a dialog it doesn't happen at all.
    await pass(399);
    expect(logout).not.toHaveBeenCalled();
    await pass(1);
    expect(logout).toHaveBeenCalledTimes(dialogs);
  });

  it('leads whoever stays signed in without a second factor to the page for it', async () => {
    const { push, pass, feedback, published } = start();
    // The person turns down the question, and so stays signed in.
    feedback.answer = false;
    Object.assign(TestBed.inject(AuthFacade), {
      verifyToken: () => Promise.resolve(true),
      lacksSecondFactor: () => true,
    });
    const navigate = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
    push({ type: 'OrgSecurityPolicyUpdated' });
    await pass();
    expect(navigate).toHaveBeenCalledExactlyOnceWith('/mfa-auth');
    expect(published).toEqual([['CloseAdminPanel', undefined]]);
  });

  it('asks one question at a time, however often it changes', async () => {
    const { push, pass, feedback } = start();
    Object.assign(TestBed.inject(AuthFacade), { verifyToken: () => Promise.resolve(true) });
    // Stays unresolved to keep the first question open while the second change arrives.
    const question = Promise.withResolvers<void>();
    const confirm = vi.spyOn(feedback, 'confirm').mockReturnValue(question.promise);
    const change = async () => {
      push({ type: 'OrgSecurityPolicyUpdated' });
      await pass();
    };
    await change();
    await change();
    expect(confirm).toHaveBeenCalledTimes(1);
    question.resolve();
    await pass();
    // With the first question answered, a further change may ask again.
    await change();
    expect(confirm).toHaveBeenCalledTimes(2);
  });
});

it('switching orgs goes through the page that exchanges the session', async () => {
  const { orgs, loadOrgs, published } = start();
  await loadOrgs(NORTHWIND, LANTERN);
  // Loading the orgs has published `LoadUsersByIds`, which would disturb the comparisons below.
  published.length = 0;
  const navigate = vi.spyOn(TestBed.inject(Router), 'navigate').mockResolvedValue(true);
  // An org that isn't in the list is ignored: no event and no navigation.
  orgs.switchOrgs('unknown');
  expect(published).toEqual([]);
  orgs.switchOrgs('org-2', '/activity');
  expect(published).toEqual([['OrgSwitchInitiated', undefined]]);
  expect(navigate).toHaveBeenCalledWith(['/exchange-session', 'vendor-2'], {
    queryParams: {
      orgName: 'Lantern',
      stytchOrgId: 'vendor-2',
      email: 'member-ann@northwind.example',
      initialRoute: '/activity',
    },
  });
});
