/*
 * Runs the connections part of `OrgsFacade` as a signed-in person, with HTTP requests answered by
 * hand and socket messages published on the bus. `start` sets the rights, records the cards that
 * are raised and answers the first requests; a test then alternates between `tell`, `answer` and
 * expectations. The order of these steps is part of each test: `answer` reaches only requests that
 * are already waiting, and several tests let an event arrive before an answer on purpose.
 */
import { TestBed } from '@angular/core/testing';

import { AuthFacade } from '@client/core/auth/auth.facade';
import {
  ConnectionSocketMessage,
  ExternalConnectionActivity,
  ExternalConnectionAmendment,
} from '@common/protocol/connection-records';
import { ExternalConnection } from '@common/protocol/org-records';
import { Permission } from '@common/protocol/permission';

import { startSignedIn } from '../../testing/signed-in-page';
import { OrgsFacade } from '../orgs.facade';

/**
 * One test sends this address in upper case, so comparing the recipient with the person has to
 * ignore case.
 */
const MY_EMAIL = 'member-ann@northwind.example';

/**
 * By default `org-1`, the person's own org, has invited `org-2` and the connection is active.
 * `fields` is spread last, so an explicit `externalOrgId: undefined` really clears the default and
 * makes an invitation that no org has taken.
 */
const connection = (id: string, fields: Partial<ExternalConnection> = {}): ExternalConnection => ({
  id,
  orgId: 'org-1',
  org: { id: 'org-1', name: 'Northwind' },
  externalOrgId: 'org-2',
  externalOrg: { id: 'org-2', name: 'Lantern' },
  recipientEmail: 'kaya@lantern.example',
  recipientOrgName: 'Lantern',
  connectionStatus: 'Active',
  initiatedByUserEmail: MY_EMAIL,
  allowDirectMessages: false,
  allowFileUploads: true,
  allowNicknames: false,
  groupsThatCanJoin: 'SpecificUsers',
  ...fields,
});

/**
 * Holds the values of the whole enum, so each permission check in the facade passes.
 */
const ADMIN = Object.values(Permission);

/**
 * Only these bus events are recorded; a card of another name would not show up in `cards`.
 */
const CARDS = [
  'ShowExternalConnectionInvitationAlert',
  'ShowExternalConnectionEstablished',
  'ShowExternalConnectionAlert',
  'ShowExternalConnectionDeclined',
] as const;

/**
 * The id defaults to the type, which is enough for a single entry. Tests with several entries of
 * one type pass ids, as entities with the same id would collapse into one.
 */
const activity = (
  type: ExternalConnectionActivity['activity'],
  id: string = type,
): ExternalConnectionActivity => ({
  id,
  externalConnectionId: 'c1',
  activity: type,
  userOrgId: 'org-2',
  timestamp: '2027-01-01T00:00:00.000Z',
});

/**
 * Comes from `org-2`, so for somebody in `org-1` it is a proposal to decide about, not one to take
 * back.
 */
const proposal = (): ExternalConnectionAmendment => ({
  id: 'a1',
  externalConnectionId: 'c1',
  amendmentStatus: 'Proposed',
  proposedByUserId: 'kaya',
  proposedByOrgId: 'org-2',
  proposedDateTime: '2027-01-01T00:00:00.000Z',
  amendmentData: { type: 'ChangeSettingsAmendmentData', changes: [] },
});

/** Ann in `org-1`, with these rights. */
async function start(permissions: readonly Permission[], list: readonly ExternalConnection[] = []) {
  const page = startSignedIn();
  // Has to happen before `OrgsFacade` is injected, because the connections part asks for its
  // permission checks while it is being constructed and keeps them.
  Object.assign(TestBed.inject(AuthFacade), {
    hasPermission: (wanted: Permission) => () => permissions.includes(wanted),
  });
  const orgs = TestBed.inject(OrgsFacade);
  // Pairs of event name and message type; the second is undefined for a card without a
  // `messageType`.
  const cards: [string, string | undefined][] = [];
  for (const name of CARDS) {
    page.bus.on(name).subscribe((card) => {
      cards.push([name, 'messageType' in card ? card.messageType : undefined]);
    });
  }
  /** Answers all waiting requests for a path, and tells how many there were. */
  const answer = async (path: string, body: object) => {
    // No waiting request is not an error here: the result is then 0. A test that depends on a
    // request having been sent must check the count or the state that follows from it.
    const waiting = page.requests(path);
    waiting.forEach((request) => request.flush(body));
    // Lets the promises behind the answer run on, so that the state is written before the next
    // expectation.
    await page.pass();
    return waiting.length;
  };
  const tell = async (message: ConnectionSocketMessage) => {
    page.bus.publish('MessageReceived', { ...message, uuid: 'u' });
    await page.pass();
  };
  // Answers the first read of the list, so a test begins with `list` already held.
  await answer('/integrations', []);
  await answer('/externalConnections', list);
  return { ...page, orgs, cards, answer, tell };
}

const ids = (connections: readonly ExternalConnection[]) => connections.map(({ id }) => id);
/**
 * An event caused by the other org. Who caused it matters, as the test of declined invitations
 * shows with `org-1` in the same field.
 */
const FROM_LANTERN = { externalConnectionId: 'c1', principalOrgId: 'org-2' };

// Restores the real clock, so that fake timers can't leak into the next test.
afterEach(() => vi.useRealTimers());

describe('the list', () => {
  it('keeps its order through events, and personal invitations through outages until they are gone', async () => {
    const { orgs, answer, tell, bus } = await start(ADMIN, [connection('c0'), connection('c1')]);
    // Personal by the facade's rule: it comes from an org other than the current one and no org
    // has taken it yet.
    const invitation = connection('mine', {
      orgId: 'org-9',
      externalOrgId: undefined,
      connectionStatus: 'Pending',
    });
    void orgs.initializeRightNavData();
    // The new invitation goes to the front, while the update of `c1` below replaces that record
    // where it stands. Hence `mine`, `c0`, `c1`.
    await answer('/needsAttention', [invitation]);
    await tell({ type: 'ExternalConnectionUpdated', ...FROM_LANTERN });
    await answer('/externalConnections/c1', connection('c1', { allowNicknames: true }));
    expect(ids(orgs.externalConnections())).toEqual(['mine', 'c0', 'c1']);
    expect(orgs.externalConnectionMap().get('c1')?.allowNicknames).toBe(true);
    // The list read after the outage lacks both `c0` and `mine`. `c0` goes, but `mine` stays,
    // since only the list of connections needing attention can tell that a personal invitation is
    // gone. Its empty answer then removes it.
    bus.publish('BackOnline');
    await answer('/externalConnections', [connection('c1')]);
    expect(ids(orgs.externalConnections())).toEqual(['mine', 'c1']);
    await answer('/needsAttention', []);
    expect(ids(orgs.externalConnections())).toEqual(['c1']);
  });

  it('is read again when something has happened while it was on its way', async () => {
    const { orgs, answer, tell } = await start([], [connection('c1')]);
    // The request is left open while the event arrives. Its answer still contains `c1`, but must
    // not bring the ended connection back; a second request supplies the current list.
    void orgs.loadExternalConnections();
    await tell({ type: 'ExternalConnectionTerminated', ...FROM_LANTERN });
    await answer('/externalConnections', [connection('c1')]);
    expect(orgs.externalConnections()).toEqual([]);
    await answer('/externalConnections', []);
    expect(orgs.externalConnectionsLoading()).toBe(false);
  });

  it('gives up what has ended, and reads it again as a former connection for those who manage them', async () => {
    const { orgs, answer, tell } = await start(ADMIN, [connection('c1')]);
    // The connection disappears at once, before any answer. For somebody with the rights the list
    // is then read again, and the same id returns as `Inactive`.
    await tell({ type: 'ExternalConnectionTerminated', ...FROM_LANTERN });
    expect(orgs.externalConnections()).toEqual([]);
    await answer('/externalConnections', [connection('c1', { connectionStatus: 'Inactive' })]);
    expect(orgs.externalConnections()).toHaveLength(1);
  });
});

describe('an invitation', () => {
  it('reaches the person in another org, and waits there until they have chosen one', async () => {
    const { orgs, answer, tell, cards } = await start([]);
    const created = { externalConnectionId: 'c1', principalOrgId: 'org-9', org: { id: 'org-9' } };
    // Addressed to somebody else, so it must cause neither a request nor a card.
    await tell({ type: 'ExternalConnectionCreated', ...created, recipientEmail: 'somebody@else.example' });
    await tell({ type: 'ExternalConnectionCreated', ...created, recipientEmail: MY_EMAIL.toUpperCase() });
    const pending = { orgId: 'org-9', recipientEmail: MY_EMAIL, connectionStatus: 'Pending' } as const;
    // The count of 1 shows that only the second of the two messages led to a request.
    expect(await answer('/unassociated/c1', connection('c1', { ...pending, externalOrgId: undefined }))).toBe(
      1,
    );
    expect(cards).toEqual([['ShowExternalConnectionInvitationAlert', 'external-connection-initiated']]);
    expect(ids(orgs.connectionsNeedingAttention())).toEqual(['c1']);
    // The invitation now belongs to `org-2`, which isn't the current org, so it no longer waits
    // for the person here.
    await tell({ type: 'ExternalConnectionAssociated', ...FROM_LANTERN });
    expect(orgs.connectionsNeedingAttention()).toEqual([]);
  });

  it('is told to the admins of the org that the person has chosen', async () => {
    const { answer, tell, cards } = await start(ADMIN);
    await tell({ type: 'ExternalConnectionAssociated', externalConnectionId: 'c1' });
    // The roles are swapped: `org-2` has invited and `org-1` is the org that was chosen, so its
    // admins get the card.
    await answer('/externalConnections/c1', connection('c1', { orgId: 'org-2', externalOrgId: 'org-1' }));
    expect(cards).toEqual([['ShowExternalConnectionInvitationAlert', 'external-connection-associated']]);
  });

  it('waits for the host’s admins when the other org has accepted, though its log was never opened', async () => {
    const pending = connection('c1', { connectionStatus: 'Pending' });
    const { orgs, answer, tell, cards } = await start(ADMIN, [pending]);
    await tell({ type: 'ExternalConnectionAccepted', ...FROM_LANTERN });
    await answer('/externalConnections/c1', pending);
    expect(cards).toEqual([['ShowExternalConnectionInvitationAlert', 'external-connection-accepted']]);
    // No test step has opened the log, yet it is requested. Its `Accept` entry from `org-2` is
    // what shows that the turn has passed to `org-1`.
    await answer('/c1/activity', [activity('Accept')]);
    expect(ids(orgs.connectionsNeedingAttention())).toEqual(['c1']);
  });
});

it('whoever has invited an org hears that it has declined, but not what their own org has declined', async () => {
  const { tell, cards } = await start(ADMIN, [connection('c1'), connection('c2')]);
  // The person's own org is the one that declined, so no card is due.
  await tell({ type: 'ExternalConnectionDeclined', externalConnectionId: 'c2', principalOrgId: 'org-1' });
  expect(cards).toEqual([]);
  await tell({ type: 'ExternalConnectionDeclined', ...FROM_LANTERN });
  expect(cards).toEqual([['ShowExternalConnectionDeclined', undefined]]);
});

it('a plain member hears of no card, and asks for nothing but the connection itself', async () => {
  const { answer, tell, cards, http, feedback } = await start([], [connection('c1')]);
  await tell({ type: 'ExternalConnectionUpdated', ...FROM_LANTERN });
  await answer('/externalConnections/c1', connection('c1'));
  await tell({ type: 'ExternalConnectionAccepted', ...FROM_LANTERN });
  await answer('/externalConnections/c1', connection('c1', { orgId: 'org-2', externalOrgId: 'org-1' }));
  await tell({ type: 'ExternalConnectionTerminated', ...FROM_LANTERN });
  // Collects whatever is still unanswered. Without rights, the events may lead to reads of the
  // single connection only: no log, no proposals, and no new list after the end.
  const more = http.match(({ url }) => url.includes('/externalConnections'));
  expect([cards, more, feedback.errors]).toEqual([[], [], []]);
});

it('a proposal waits until it is decided, and only then its proposer hears of the answer', async () => {
  const { orgs, answer, tell, cards } = await start(ADMIN, [connection('c1')]);
  const proposed = { ...FROM_LANTERN, externalConnectionAmendmentId: 'a1' };
  await tell({ type: 'ExternalConnectionAmendmentProposed', ...proposed });
  // The proposals are requested only after this answer, because the connection must first be known
  // to be active.
  await answer('/externalConnections/c1', connection('c1'));
  await answer('/c1/amendments', [proposal()]);
  expect(orgs.connections.myExternalConnectionAmendments('c1')).toHaveLength(1);
  expect(ids(orgs.connectionsNeedingAttention())).toEqual(['c1']);
  await tell({ type: 'ExternalConnectionAmendmentRetracted', ...FROM_LANTERN, amendmentId: 'a1' });
  expect(orgs.connectionsNeedingAttention()).toEqual([]);
  // No such proposal is held, so the answer to it raises no card; the one card left is that of the
  // original proposal.
  await tell({ type: 'ExternalConnectionAmendmentRejected', ...FROM_LANTERN, amendmentId: 'unknown' });
  expect(cards).toEqual([['ShowExternalConnectionAlert', 'external-connection-amendment-proposed']]);
});

it('the log comes page by page, a failed page again, and from the start after an outage', async () => {
  const { orgs, answer, requests, pass, tell, bus } = await start(ADMIN, [connection('c1')]);
  const added = {
    type: 'ExternalConnectionActivityCreated',
    ...FROM_LANTERN,
    externalConnectionActivityId: 'new',
  };
  // The log hasn't been loaded yet, so a new entry isn't fetched: the first page will bring it
  // anyway.
  await tell(added as ConnectionSocketMessage);
  expect(requests('/activity/new')).toEqual([]);
  const log = orgs.connections.details.logOf('c1');
  const entries = () => orgs.connections.details.of('c1').activities.entities.length;
  // Makes a full page of 20 entries by default, with ids counted from `from` so that pages don't
  // overlap.
  const page = (from: number, count = 20) =>
    Array.from({ length: count }, (_, index) => activity('SettingsChanged', `${from + index}`));
  void log.load();
  await answer('/c1/activity', page(0));
  void log.loadMore();
  // The failed page adds nothing, so the next attempt must ask for the same offset, `skip=20`, and
  // not for 40.
  requests('/c1/activity')[0]?.flush(null, { status: 403, statusText: 'No' });
  await pass();
  void log.loadMore();
  const [second] = requests('/c1/activity');
  expect(second?.request.params.toString()).toBe('top=20&skip=20');
  second?.flush(page(20, 3));
  await pass();
  // 20 entries and 3 more make 23. A page shorter than 20 also means that the end is reached.
  expect([entries(), log.hasMore()]).toEqual([23, false]);
  // With the log loaded, the same event now fetches its single entry, which brings the count to
  // 24.
  await tell(added as ConnectionSocketMessage);
  await answer('/activity/new', activity('Accept', 'new'));
  expect(entries()).toBe(24);
  bus.publish('BackOnline');
  // The two entries replace all 24, because the log starts over and doesn't append to what was
  // held.
  await answer('/c1/activity', page(0, 2));
  expect(entries()).toBe(2);
  bus.publish('ResetData');
  expect(entries()).toBe(0);
});

it('members are people who are loaded, with nicknames only where both orgs show them', async () => {
  const { orgs, answer, pass } = await start(ADMIN, [connection('c1')]);
  // Leaves out the proposals, so only the connection and its people are requested.
  const reading = orgs.connections.getExternalConnection('c1', false);
  await answer('/externalConnections/c1', connection('c1'));
  const membership = (userId: string) => ({
    id: `of ${userId}`,
    externalConnectionId: 'c1',
    userId,
    createdDateTime: '',
  });
  await answer('/externalOrgUsers', [{ id: 'yusuf', fullName: 'Yusuf Demir', nickname: 'Jo' }]);
  // People count as there only when both lists have arrived; the memberships are still missing.
  expect(orgs.connections.details.peopleStatus('c1')).toBe('loading');
  await answer('/memberships', [membership('yusuf'), membership('unknown')]);
  expect(await reading).toBe(true);
  expect(orgs.connections.details.peopleStatus('c1')).toBe('there');
  const names = () => orgs.connections.externalConnectionMembers('c1').map(({ displayName }) => displayName);
  // `unknown` has a membership but no loaded person and is dropped. The nickname stays hidden
  // while the connection doesn't allow it.
  expect(names()).toEqual(['Yusuf Demir']);
  // Reads the connection alone. The names change without another read of the people, since they
  // are derived from the connection at each call.
  void orgs.connections.getExternalConnection('c1', false, false);
  await answer('/externalConnections/c1', connection('c1', { allowNicknames: true }));
  await pass();
  expect(names()).toEqual(['Yusuf Demir (Jo)']);
});

it('a connection that ends while its people are being read is no failure', async () => {
  const { orgs, answer, requests, pass, feedback } = await start(ADMIN, [connection('c1')]);
  void orgs.connections.getExternalConnection('c1', false);
  await answer('/externalConnections/c1', connection('c1'));
  for (const path of ['/memberships', '/externalOrgUsers']) {
    // A conflict answer to these two reads counts as a finished load: no error is shown, and the
    // status of the users ends as `there`.
    requests(path)[0]?.flush(null, { status: 409, statusText: 'Conflict' });
  }
  await pass();
  expect(feedback.errors).toEqual([]);
  expect(orgs.connections.details.users.status('c1')).toBe('there');
});
