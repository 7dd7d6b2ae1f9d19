/*
 * Drives a running service over HTTP and sockets, as clients do, and checks what people may do,
 * how they appear to each other and what happens when they change or leave. A service is started
 * before each test and closed after it, with Ann and Mara signed in. Most tests make a change as
 * one caller and then read it back, often as another, or wait for its event on a socket that was
 * opened beforehand. Two tests reach into the service's context instead, one to let many people
 * come online at once and one to take the owner role from the last owner.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import type {
  PersonSettings,
  RecentStatus,
  User,
  UserGroup,
  UserPresence,
} from '@common/protocol/people-records';
import type { PeopleSocketMessage } from '@common/protocol/people-socket-events';
import type { SocketMessage } from '@common/protocol/socket-message';

import { RunningService } from '../service';
import { PIXEL_URL, TestCaller, TestSocket, signInForTest, startForTest } from '../testing';
import { userIdsOfOrg } from './users';

/**
 * `[org]`, like `[user]` in the paths below, stands for the caller's own id. To reach another org
 * or another user, a test has to write the id out.
 */
const ORG = 'adminapi/v1/orgs/[org]';

let service: RunningService;
/**
 * Ann is the only owner of the org and Mara an ordinary member; the expected statuses below rest
 * on that difference.
 */
let ann: TestCaller;
let mara: TestCaller;
beforeEach(async () => {
  service = await startForTest();
  ann = await signInForTest(service, 'ann@northwind.example');
  mara = await signInForTest(service, 'mara@northwind.example');
  // Vitest runs a function returned from `beforeEach` as the cleanup after the test.
  return () => service.close();
});
// Runs after failed tests too, so a faked clock can't leak into the next one.
afterEach(() => vi.useRealTimers());

/**
 * Waits until the socket holds an event of this type with at least these fields, which may have
 * come before the call. The result is the newest event of the type, whatever `fields` says, so a
 * test that uses it should cause only one.
 */
const next = async (socket: TestSocket, type: string, fields: object = {}): Promise<SocketMessage> => {
  await expect.poll(() => socket.events).toContainEqual(expect.objectContaining({ type, ...fields }));
  return socket.events.findLast((event) => event.type === type) as SocketMessage;
};

/**
 * Passing a `reader` shows the user as a colleague gets to see them.
 */
const userOf = (caller: TestCaller, reader = caller) => reader.get<User>(`${ORG}/users/${caller.userId}`);

describe('who may do what', () => {
  it('tells a missing session from a missing right and from a wrong request', async () => {
    const anonymous = await fetch(`${service.url}/adminapi/v1/orgs/${ann.orgId}/users`);
    const lantern = await signInForTest(service, 'kaya@lantern.example', 'Lantern Studio');
    // In order: no session, a session of another org, Mara making herself an owner, Mara reading
    // somebody else's permissions, and a search whose `userIds` is no list. Ann sends the last
    // one, so that a missing right can't be what refuses it.
    expect([
      anonymous.status,
      (await lantern.send('GET', `adminapi/v1/orgs/${ann.orgId}/users`)).status,
      (await mara.send('PUT', `${ORG}/users/${mara.userId}/roles`, { roles: ['Member', 'Org Owner'] }))
        .status,
      (await mara.send('GET', `${ORG}/users/${ann.userId}/permissions`)).status,
      (await ann.send('POST', `${ORG}/users/search`, { userIds: 'all' })).status,
    ]).toEqual([401, 403, 403, 403, 400]);
  });

  it('gives a guest no more than reading', async () => {
    const guest = await signInForTest(service, 'oskar@lindaudit.example');
    // The whole list is compared, so one more permission for guests would fail here.
    expect(await guest.get(`${ORG}/users/[user]/permissions`)).toEqual(['halvio.channel|read']);
    expect(await ann.get(`${ORG}/users/[user]/scopedRoles?scope=orgs/${ann.orgId}`)).toContainEqual({
      scope: `orgs/${ann.orgId}`,
      role: { permissions: expect.arrayContaining(['halvio.space|create']) },
    });
  });
});

describe('profiles', () => {
  it('are changed by their owner and shown to everybody with every field', async () => {
    // Opened before the change, as the event only reaches sockets that are already listening.
    const socket = await ann.listen();
    await mara.send('PATCH', `${ORG}/users/[user]`, { nickname: 'Mo', jobTitle: 'Infrastructure' });
    const event = await next(socket, 'UserUpdated', { userId: mara.userId, nickname: 'Mo' });
    // The event names the user `userId` where the record has `id`. All other fields are compared
    // under their own names, so a field that the event lacks fails the test.
    const { id, ...fields } = await userOf(mara, ann);
    expect(event).toMatchObject({ userId: id, ...fields });
    // Even an owner can't change a colleague's nickname, though the job title is open to her in
    // the next test.
    expect((await ann.send('PATCH', `${ORG}/users/${mara.userId}`, { nickname: 'M' })).status).toBe(403);
  });

  it('leave the job title to the org when it says so, but take the whole form', async () => {
    const org = await ann.get<object>(ORG);
    await ann.send('PUT', ORG, { ...org, profileFieldEditPolicy: 'OrgOwnersAdminsOnly' });
    const form = { firstName: 'Mara', lastName: 'Okafor', nickname: '', location: 'Lagos' };
    const save = async (jobTitle: string) =>
      (await mara.send('PATCH', `${ORG}/users/[user]`, { ...form, jobTitle })).status;
    // The form contains the job title each time. One that stays as it is passes with the rest,
    // while a new one is refused.
    expect([await save('Infrastructure'), await save('Chief')]).toEqual([204, 403]);
    await ann.send('PATCH', `${ORG}/users/${mara.userId}`, { jobTitle: 'Chief' });
    expect((await userOf(mara)).jobTitle).toBe('Chief');
  });

  it('show a picture of pixels, and never a document with scripts', async () => {
    const upload = (imageData: string) => mara.send('POST', `${ORG}/users/[user]/photo`, { imageData });
    // An SVG can carry scripts, so its type is refused although it is an image.
    expect((await upload(`data:image/svg+xml;base64,${btoa('<svg onload="alert(1)"/>')}`)).status).toBe(400);
    expect((await upload(PIXEL_URL)).status).toBe(204);
    const { photoUrl } = await userOf(mara);
    const picture = await fetch(photoUrl ?? '');
    expect(picture.headers.get('content-type')).toBe('image/png');
    expect(picture.headers.get('cache-control')).toBe('no-cache');
    // The bare address can show another picture later and has to be checked again on each use.
    // With a version in either spelling, the answer may be cached for good.
    for (const version of ['v=1', 'version=1']) {
      const { headers } = await fetch(`${photoUrl}?${version}`);
      expect(headers.get('cache-control')).toContain('immutable');
    }
    await mara.send('DELETE', `${ORG}/users/[user]/photo`);
    expect((await userOf(mara)).photoUrl).toBeUndefined();
  });
});

describe('statuses', () => {
  const set = (status: object) => mara.send('POST', `${ORG}/users/[user]/statuses`, status);

  it('end by themselves when their time has come', async () => {
    // `shouldAdvanceTime` lets the faked clock run along with the real one, so that code waiting
    // on a timeout isn't stuck. The clock has to be faked before the status is set, or its end
    // would hang on a real timer.
    vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
    const socket = await ann.listen();
    const clearAfterDateTime = new Date(Date.now() + 60_000).toISOString();
    await set({ statusText: 'Lunch', statusEmoji: ':fork_and_knife:', presence: 'Away', clearAfterDateTime });
    // Waiting for this event first makes sure that the status exists before the clock jumps past
    // its end.
    await next(socket, 'UserStatusUpdated', { userId: mara.userId, statusText: 'Lunch', status: 'Active' });
    expect((await userOf(mara, ann)).currentStatus).toMatchObject({ statusText: 'Lunch', presence: 'Away' });
    vi.advanceTimersByTime(60_000);
    await next(socket, 'UserStatusRemoved', { userId: mara.userId });
    expect((await userOf(mara, ann)).currentStatus).toBeNull();
  });

  it('become recent ones, each wording once, until they are taken off', async () => {
    // A status becomes a recent one when the next replaces it: Lunch, then Focus, then Lunch
    // again, which moves to the front instead of appearing twice. Travelling is still the current
    // one and so isn't listed, which leaves Lunch and Focus.
    for (const statusText of ['Lunch', 'Focus', 'Lunch', 'Travelling']) {
      await set({ statusText, statusEmoji: ':wave:' });
    }
    const recents = () => mara.get<RecentStatus[]>(`${ORG}/users/[user]/statuses/recent`);
    const [lunch, focus, ...others] = await recents();
    expect([lunch?.statusText, focus?.statusText, others]).toEqual(['Lunch', 'Focus', []]);
    await mara.send('DELETE', `${ORG}/users/[user]/statuses/recent/${lunch?.userStatusId}`);
    expect((await recents()).map(({ statusText }) => statusText)).toEqual(['Focus']);
  });

  it('keep what a patch leaves out', async () => {
    await set({ statusText: 'Lunch', statusEmoji: ':wave:', presence: 'Away', statusDurationInMinutes: 30 });
    const { currentStatus } = await userOf(mara);
    const path = `${ORG}/users/[user]/statuses/${currentStatus?.id}`;
    // Null works differently by field: it clears the duration, but leaves the presence at Away.
    // The emoji isn't sent at all and stays too.
    await mara.send('PATCH', path, { statusText: 'Brunch', statusDurationInMinutes: null, presence: null });
    expect((await userOf(mara)).currentStatus).toMatchObject({
      statusText: 'Brunch',
      statusEmoji: ':wave:',
      presence: 'Away',
      statusDurationInMinutes: null,
    });
  });
});

describe('presence', () => {
  const presenceOf = async ({ userId }: TestCaller) =>
    (await ann.get<UserPresence>(`api/v1/orgs/[org]/views/internalUserPresences/${userId}`)).internalPresence;

  it('follows the connection and the choice of the person', async () => {
    const socket = await ann.listen();
    const connection = await mara.listen();
    // Mara's connection has to be known to the service before her presence is read.
    await next(socket, 'OrgInternalChatOnlineUsersUpdated', { usersWhoConnected: [mara.userId] });
    expect(await presenceOf(mara)).toBe('Active');

    const choose = (presence: string) =>
      mara.send('POST', 'api/v1/orgs/[org]/userInternalManualPresence/users/[user]', { presence });
    // A chosen Away outweighs the open connection.
    await choose('Away');
    await next(socket, 'InternalUserPresenceChanged', { userId: mara.userId, presence: 'Away' });
    await choose('Active');

    // The second window opens before the first one closes, so nobody sees a change.
    const second = await mara.listen();
    connection.close();
    expect(await presenceOf(mara)).toBe('Active');
    second.close();
    // Mara's last choice was Active, yet without any connection she is shown as Away.
    await expect.poll(() => socket.events.at(-1)).toMatchObject({ usersWhoDisconnected: [mara.userId] });
    expect(await presenceOf(mara)).toBe('Away');
  });

  it('of people who come at the same time is told together', async () => {
    const socket = await ann.listen();
    const { context } = service;
    // Ann is left out because her own socket has already brought her online.
    const coming = userIdsOfOrg(context, ann.orgId).filter((id) => id !== ann.userId);
    for (const userId of coming) {
      // Stands in for a socket and drops whatever is sent to it. The joins run in one loop without
      // waiting, so they all fall into the same moment.
      const silent = { send: () => undefined, close: () => undefined };
      context.presence.join({ sessionId: '', personId: '', userId, orgId: ann.orgId, ...silent });
    }
    // Gives one list of ids per event: its length counts the events, and flattened it gives the
    // people.
    const told = () =>
      (socket.events as PeopleSocketMessage[]).flatMap((event) =>
        event.type === 'OrgInternalChatOnlineUsersUpdated' ? [event.usersWhoConnected ?? []] : [],
      );
    await expect.poll(() => told().flat()).toEqual(expect.arrayContaining(coming));
    // The first of them is news at once, as is Ann herself.
    expect(told().length).toBeLessThanOrEqual(3);
  });
});

describe('groups', () => {
  // Keyed by name, because the ids of groups aren't known beforehand.
  const groups = async () =>
    Object.fromEntries((await ann.get<UserGroup[]>(`${ORG}/userGroups`)).map((group) => [group.name, group]));
  const membersOf = async (name: string) =>
    (await ann.get<{ userId: string }[]>(`${ORG}/userGroups/${(await groups())[name]?.id}/memberships`)).map(
      ({ userId }) => userId,
    );

  it('of the system follow what people are, and take nobody by hand', async () => {
    // The list replaces all roles of the user, so Member has to be sent along.
    await ann.send('PUT', `${ORG}/users/${mara.userId}/roles`, { roles: ['Member', 'Org Admin'] });
    expect(await membersOf('Organization Admins')).toContain(mara.userId);
    const socket = await ann.listen();
    await ann.send('POST', `${ORG}/users/convertToGuestAccounts`, { userIds: [mara.userId] });
    const { 'Guest Users': guests } = await groups();
    // The conversion adds Mara to the guests without any request to the group itself, and the same
    // change takes her out of the admins.
    await next(socket, 'UserGroupMembershipChanged', { groupId: guests?.id, addedUserIds: [mara.userId] });
    expect(await membersOf('Organization Admins')).not.toContain(mara.userId);
    const path = `${ORG}/userGroups/${guests?.id}/memberships`;
    // Ann is an owner, so the 403 comes from the kind of group and not from a missing right.
    expect((await ann.send('POST', path, { userIds: [ann.userId] })).status).toBe(403);
  });

  it('made by hand belong to the admins, and their counts tell guests apart', async () => {
    const made = await ann.send('POST', `${ORG}/userGroups`, {
      name: 'Readers',
      iconEmoji: 'star',
      iconColor: 3,
    });
    // The answer names the new group only by its address, whose last part is the id.
    const id = made.headers.get('Location')?.split('/').at(-1);
    const guest = await signInForTest(service, 'oskar@lindaudit.example');
    const path = `${ORG}/userGroups/${id}/memberships`;
    // Mara's id is sent twice and has to count once.
    await ann.send('POST', path, { userIds: [mara.userId, guest.userId, mara.userId] });
    expect((await groups())['Readers']).toMatchObject({ userCount: 2, guestUserCount: 1, iconColor: 3 });
    // Being in the group gives Mara no right to change it.
    expect((await mara.send('DELETE', path, { userIds: [guest.userId] })).status).toBe(403);
    expect(await mara.get(`${ORG}/users/[user]/userGroups`)).toContain(id);
    await ann.send('DELETE', `${ORG}/userGroups/${id}`);
    expect(await mara.get(`${ORG}/users/[user]/userGroups`)).not.toContain(id);
  });
});

describe('owners', () => {
  // Without further roles this leaves the user a plain member, which is how an owner is unmade.
  const setRoles = (by: TestCaller, userId: string, ...roles: readonly string[]) =>
    by.send('PUT', `${ORG}/users/${userId}/roles`, { roles: ['Member', ...roles] });

  it('are made, unmade and removed by owners alone', async () => {
    const ben = await signInForTest(service, 'ben@northwind.example');
    const userIds = [ann.userId];
    // Ben may hand out other roles, as the 204 for Mara shows, so these refusals are about owners
    // alone. None of them may change anything, so they can run side by side.
    const statuses = (
      await Promise.all([
        setRoles(ben, ben.userId, 'Org Owner'),
        setRoles(ben, ann.userId),
        ben.send('POST', `${ORG}/users/convertToGuestAccounts`, { userIds }),
        ben.send('DELETE', `${ORG}/users/${ann.userId}`),
        ben.send('DELETE', `${ORG}/users`, { userIds }),
      ])
    ).map(({ status }) => status);
    expect(statuses).toEqual([403, 403, 403, 403, 403]);
    expect((await setRoles(ben, mara.userId, 'Org Admin')).status).toBe(204);
    expect((await setRoles(ann, ben.userId, 'Org Owner')).status).toBe(204);
    // Works only now that Ben is an owner himself; he also remains as one when Ann stops being
    // one.
    expect((await setRoles(ben, ann.userId)).status).toBe(204);
  });

  it('are chosen by admins where none is left', async () => {
    const ben = await signInForTest(service, 'ben@northwind.example');
    // Written straight to the database, since the service refuses to take the role from the last
    // owner.
    service.context.db.run(
      `UPDATE users SET record = json_set(record, '$.roles', json('[{"role":"Member"}]')) WHERE id = ?`,
      ann.userId,
    );
    expect((await setRoles(ben, ann.userId, 'Org Owner')).status).toBe(204);
    // Ann is an owner again, so the exception for admins has ended.
    expect((await setRoles(ben, ben.userId, 'Org Owner')).status).toBe(403);
  });

  it('can not leave the org to an invitation or an app', async () => {
    await ann.send('POST', `${ORG}/users/invite`, {
      newUsers: ['noa@new.example'],
      inviteRedirectUrl: `${service.url}/registration-authenticate`,
    });
    const users = await ann.get<User[]>(`${ORG}/users`);
    const invited = users.find(({ email }) => email === 'noa@new.example')?.id ?? '';
    const bot = users.find(({ userType }) => userType !== 'Internal')?.id ?? '';
    expect((await setRoles(ann, bot, 'Org Owner')).status).toBe(400);
    // Somebody invited may become an owner, but doesn't count as one who remains until they join.
    // That is why Ann still can't step down on the next line.
    expect((await setRoles(ann, invited, 'Org Owner')).status).toBe(204);
    expect((await setRoles(ann, ann.userId)).status).toBe(400);
  });
});

describe('leaving', () => {
  it('ends the session, the groups and the visits of a person at once', async () => {
    const socket = await mara.listen();
    await ann.send('DELETE', `${ORG}/users/${mara.userId}`);
    await next(socket, 'UserDeleted', { userId: mara.userId });
    expect((await mara.send('GET', `${ORG}/users`)).status).toBe(401);
    // Removed and unknown ids are left out of the result without an error.
    const found = await ann.send('POST', `${ORG}/users/search`, { userIds: [mara.userId, ann.userId, 'x'] });
    expect(((await found.json()) as User[]).map(({ id }) => id)).toEqual([ann.userId]);
    expect(socket.events.filter(({ type }) => type === 'UserDeleted')).toHaveLength(1);
  });

  it('is not for the last owner', async () => {
    // The answer is 400 and not 403: Ann has the right, but the org would be left without an
    // owner.
    expect((await ann.send('DELETE', `${ORG}/users/[user]`)).status).toBe(400);
    expect((await ann.send('PUT', `${ORG}/users/[user]/roles`, { roles: ['Member'] })).status).toBe(400);
    expect((await userOf(ann)).roles).toContainEqual({ role: 'Org Owner' });
  });
});

describe('person settings', () => {
  const PATH = 'adminapi/v1/person/settings';

  it('follow the person into the other org, with fields that only newer clients know', async () => {
    // The same address in another org is the same person with another user, so both sessions share
    // one record of settings.
    const inLantern = await signInForTest(service, 'ann@northwind.example', 'Lantern Studio');
    const socket = await inLantern.listen();
    const settings = await ann.get<PersonSettings>(PATH);
    const changed = { ...settings, pinnedOrgs: [ann.orgId], autoHideInactiveDmsDays: 14, fromTheFuture: 1 };
    await ann.send('PUT', PATH, changed);
    await next(socket, 'PersonSettingsUpdated', changed);
    // Compared as a whole, so dropping the unknown field would fail here.
    expect(await inLantern.get(PATH)).toEqual(changed);
  });

  it('take the time zone of the device while they should', async () => {
    const ping = (timezone: string) => ann.send('POST', 'adminapi/v1/person/timezonePing', { timezone });
    await ping('America/Lima');
    expect((await ping('Mars/Olympus')).status).toBe(400);
    expect((await userOf(ann)).timezone).toBe('America/Lima');
    // The other settings are sent along because a PUT replaces the whole record.
    await ann.send('PUT', PATH, { ...(await ann.get<object>(PATH)), autoDetectTimezone: false });
    // With detection off the ping is ignored, and the zone from before stays.
    await ping('Asia/Tokyo');
    expect((await userOf(ann)).timezone).toBe('America/Lima');
  });
});
