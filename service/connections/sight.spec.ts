/*
 * Tests what a visitor from a connected org gets to know about people in the host org, against a
 * service started anew for each test. kaya is the visitor, ann acts for the host, and mara is the
 * one whose details must stay hidden. live changes mara in many ways with telltale words, which
 * the first two tests then look for in answers and events. The others cover what lifts the
 * restriction, in part or fully: a shared chat, a message, a ringing call, and the settings for
 * direct messages and nicknames.
 */
import diagnostics from 'node:diagnostics_channel';
import { afterEach, beforeEach, expect, it } from 'vitest';

import type { CallTokenRecord } from '@common/protocol/call-records';
import type { Space } from '@common/protocol/chat-records';
import type { ExternalConnection } from '@common/protocol/org-records';
import type { User, UserGroup } from '@common/protocol/people-records';

import { TestLine } from '../calls/testing';
import { RunningService } from '../service';
import { PIXEL_URL, TestCaller, signInForTest, startForTest } from '../testing';

/**
 * [org] and [user] are filled in with the ids of whoever sends the request, so one path serves
 * callers from either org.
 */
const ORG = 'adminapi/v1/orgs/[org]';
const CHAT = 'api/v1/orgs/[org]';

/** The service registers its routes as it starts, so that new ones are tried as well. */
const reads = new Set<string>();
// Has to be subscribed before beforeEach starts the first service, because the hook only sees
// routes that are added after it. Each start registers the same addresses again, which the set
// absorbs.
diagnostics.subscribe('fastify.initialization', (event) => {
  const { fastify } = event as {
    fastify: { addHook(name: 'onRoute', hook: (route: { method: string; url: string }) => void): void };
  };
  fastify.addHook('onRoute', ({ method, url }) => method === 'GET' && reads.add(url));
});

let service: RunningService;
let ann: TestCaller;
/** Shares a space with the visitor, but no chat. */
let mara: TestCaller;
let kaya: TestCaller;
let connection: string;
/** The one that the visitor is in. */
let space: string;

/**
 * Reads straight from the database, as the API may hide just these ids from the caller. The query
 * has to name its column id.
 */
const idOf = (sql: string, ...values: string[]) =>
  service.context.db.get<{ id: string }>(sql, ...values)?.id ?? '';
/**
 * Works for the three flags, not for groupsThatCanJoin, which takes a string. Closing applies at
 * once, so nobody from the other org has to agree.
 */
const forbid = (setting: string) =>
  ann.send('PUT', `${ORG}/externalConnections/${connection}/${setting}`, false);
/**
 * Keyed by first name, so after live mara is found as Secretia and no longer as Mara.
 */
const peopleOf = async (caller: TestCaller) => {
  const users = await caller.get<User[]>(`${ORG}/users`);
  return new Map(users.map((user) => [user.firstName, user]));
};

beforeEach(async () => {
  service = await startForTest();
  ann = await signInForTest(service, 'ann@northwind.example');
  mara = await signInForTest(service, 'mara@northwind.example');
  // The third argument signs kaya in to the host org. Without it, later tests get her account at
  // home, which has another user id.
  kaya = await signInForTest(service, 'kaya@lantern.example', 'Northwind Labs');
  const connections = await kaya.get<ExternalConnection[]>(`${ORG}/externalConnections`);
  connection = connections[0]?.id ?? '';
  // place_id can also be that of a chat; the join keeps only spaces.
  space = idOf(
    'SELECT place_id AS id FROM memberships JOIN spaces ON spaces.id = place_id WHERE user_id = ?',
    kaya.userId,
  );
});
afterEach(() => service.close());

/**
 * Covers the words that live writes and the start of mara's address. Ignoring case matters, as the
 * words are written with a capital.
 */
const PRIVATE = /secret|mara@northwind/i;

/** Everything that can happen to somebody, with words that would give it away. */
async function live(): Promise<void> {
  await mara.send('PATCH', `${ORG}/users/[user]`, {
    firstName: 'Secretia',
    nickname: 'Secret nickname',
    jobTitle: 'Secret title',
    location: 'Secret place',
  });
  await mara.send('POST', `${ORG}/users/[user]/photo`, { imageData: PIXEL_URL });
  await mara.send('POST', `${ORG}/users/[user]/statuses`, { statusText: 'Secret', presence: 'Away' });
  const made = await ann.send('POST', `${ORG}/userGroups`, { name: 'Night shift' });
  // The new group's id is the last segment of the Location header.
  const group = made.headers.get('Location')?.split('/').at(-1);
  await ann.send('POST', `${ORG}/userGroups/${group}/memberships`, { userIds: [mara.userId] });
  await ann.send('PUT', `${ORG}/users/${mara.userId}/roles`, { roles: ['Member', 'Org Admin'] });
  const members = `${CHAT}/spaces/${space}/memberships`;
  // Taking mara out and adding her again sets off both kinds of event and leaves her in the space,
  // which the first test relies on.
  await ann.send('DELETE', `${members}/${mara.userId}`);
  await ann.send('POST', members, { userIdsToAdd: [mara.userId] });
  await ann.send('PUT', `${members}/${mara.userId}/role`, { role: 'Administrator' });
  await ann.send('PATCH', `${CHAT}/spaces/${space}`, { userIdsThatCanCreateChannels: [mara.userId] });
  await ann.send('POST', `${CHAT}/spaces/${space}/userGroups`, { userGroupIds: [group] });
}

const design = () =>
  `${CHAT}/spaces/${space}/channels/${idOf(`SELECT id FROM chats WHERE record ->> 'name' = 'design' AND space_id = ?`, space)}`;

const addToDesign = (userId: string): Promise<Response> =>
  ann.send('POST', `${design()}/memberships`, { userIdsToAdd: [userId] });

// Goes through the GET routes that the service has registered itself, so a new route is checked
// without being listed here.
it('tells visitors nothing of people whom they don’t meet, in no answer', async () => {
  await forbid('allowDirectMessages');
  await live();
  const { db } = service.context;
  // Values for the route parameters, by name. A parameter missing here becomes 'none', and its
  // route will hardly find anything.
  const ids: Readonly<Record<string, string>> = {
    orgId: kaya.orgId,
    userId: mara.userId,
    id: kaya.orgId,
    groupId: idOf('SELECT group_id AS id FROM user_group_members WHERE user_id = ?', mara.userId),
    spaceId: space,
    chatId: idOf(
      'SELECT place_id AS id FROM memberships JOIN chats ON chats.id = place_id WHERE user_id = ?',
      kaya.userId,
    ),
    statusId: idOf('SELECT id FROM user_statuses WHERE user_id = ?', mara.userId),
    connectionId: connection,
    roomId: idOf('SELECT id FROM call_rooms'),
  };
  // If mara weren't in the space any more, finding no trace of her would prove nothing.
  const own = db.get('SELECT 1 FROM memberships WHERE place_id = ? AND user_id = ?', space, mara.userId);
  expect(own).toBeDefined();

  const told: string[] = [];
  let answered = 0;
  for (const url of [...reads].filter(
    (one) => /^\/(admin|audit)?api\//.test(one) && !one.endsWith('socket'),
  )) {
    const path = url.slice(1).replace(/:(\w+)/g, (_, name: string) => ids[name] ?? 'none');
    const answer = await kaya.send('GET', path);
    answered += Number(answer.ok);
    const text = await answer.text();
    // Looks at failed answers too, since an error text could give her away as well.
    if (PRIVATE.test(text) || text.includes(mara.userId)) {
      told.push(url);
    }
  }
  expect(told).toEqual([]);
  // Guards against an empty success: if the ids above no longer fitted, the routes would fail and
  // naturally tell nothing.
  expect(answered).toBeGreaterThan(40);

  // These two lists are read by POST, so the loop has missed them. Asked for mara and ann, they
  // may return only one.
  const search = (path: string) => kaya.send('POST', path, { userIds: [mara.userId, ann.userId] });
  for (const path of [`${ORG}/users/search`, `${CHAT}/views/internalUserPresences`]) {
    const found = (await (await search(path)).json()) as unknown[];
    expect(found).toHaveLength(1);
  }
  const groups = await kaya.get<UserGroup[]>(`${ORG}/userGroups`);
  // The group itself may be seen, but not how many people are in it.
  expect(groups).toContainEqual(expect.objectContaining({ name: 'Night shift', userCount: null }));
});

it('tells visitors nothing of them in events either, until they share a chat', async () => {
  await forbid('allowDirectMessages');
  // ann listens as a control, to show that the events do go out.
  const [visitor, member] = await Promise.all([kaya.listen(), ann.listen()]);
  await live();
  // Connecting and leaving may set off events of their own, which are thereby checked too.
  (await mara.listen()).close();
  // That something doesn't arrive can only be judged after waiting. This change comes last and is
  // one that both may see, so once both have it, the earlier events should have arrived too.
  await ann.send('PATCH', `${ORG}/users/[user]`, { jobTitle: 'Last of all' });
  const hasLast = ({ events }: typeof visitor) => JSON.stringify(events).includes('Last of all');
  await expect.poll(() => hasLast(visitor) && hasLast(member)).toBe(true);
  const heard = JSON.stringify(visitor.events);
  expect(heard).not.toMatch(PRIVATE);
  expect(heard).not.toContain(mara.userId);
  // Shows that live does cause telling events and that the pattern would catch them.
  expect(JSON.stringify(member.events)).toMatch(PRIVATE);

  // From here on they share a chat, so kaya is introduced to mara and sees her details.
  await addToDesign(mara.userId);
  await expect
    .poll(() => visitor.events)
    .toContainEqual(expect.objectContaining({ type: 'UsersAdded', userIds: [mara.userId] }));
  expect((await peopleOf(kaya)).get('Secretia')).toMatchObject({ jobTitle: 'Secret title' });
  // An archived chat no longer counts as shared, and mara disappears again.
  await ann.send('POST', `${design()}/archive`);
  expect((await peopleOf(kaya)).has('Secretia')).toBe(false);

  const ben = await signInForTest(service, 'ben@northwind.example');
  await ann.send('DELETE', `${ORG}/users/${ben.userId}`);
  // A deletion is told even of somebody whom the visitor hasn't met, but with ids alone: a name in
  // the event would break the equality.
  const deleted = { uuid: expect.any(String), type: 'UserDeleted', userId: ben.userId, orgId: ben.orgId };
  await expect.poll(() => visitor.events).toContainEqual(deleted);
});

it('introduces a new visitor to everybody in a chat, and the others only to them', async () => {
  const yusuf = await signInForTest(service, 'yusuf@lantern.example');
  // The same person as kaya, but with her account in the invited org, which has to accept the
  // proposal.
  const owner = await signInForTest(service, 'kaya@lantern.example');
  const list = `${ORG}/externalConnections/${connection}`;
  await ann.send('POST', `${list}/memberships`, { userIds: [yusuf.userId] });
  const [proposal] = await owner.get<{ id: string }[]>(`${list}/amendments`);
  await owner.send('POST', `${list}/amendments/${proposal?.id}/accept`, {});
  // Possible only now, as yusuf gets an account in the host org by becoming a member.
  const visitor = await signInForTest(service, 'yusuf@lantern.example', 'Northwind Labs');
  await ann.send('POST', `${CHAT}/spaces/${space}/memberships`, { userIdsToAdd: [visitor.userId] });

  // Both start to listen after yusuf has joined the space, so that only the channel is left to
  // introduce anybody.
  const [old, young] = await Promise.all([kaya.listen(), visitor.listen()]);
  await addToDesign(visitor.userId);
  const met = ({ events }: typeof old) =>
    events.flatMap(({ type, userIds }) => (type === 'UsersAdded' ? [userIds] : []));
  // The newcomer hears of everybody in one event. The earlier visitor hears of the newcomer alone,
  // not again of people already known.
  await expect.poll(() => met(young)).toEqual([expect.arrayContaining([ann.userId, kaya.userId])]);
  await expect.poll(() => met(old)).toEqual([[visitor.userId]]);
});

it('gives visitors who may write to everybody name, picture and address of those who haven’t answered', async () => {
  // Direct messages stay allowed here, unlike in the tests before, so kaya can write to mara
  // without sharing a chat with her.
  const direct = { type: 'Direct', memberUserIds: [mara.userId] };
  const talk = (await kaya.send('POST', `${CHAT}/internalchats`, direct)).headers.get('Location');
  const messages = `${CHAT}/internalchats/${talk?.split('/').at(-1)}/messages`;
  const body = [{ type: 'TextMessageBlock', text: 'Hello' }];
  await kaya.send('POST', messages, { body });
  const people = await peopleOf(kaya);
  const listed = {
    id: mara.userId,
    userType: 'Internal',
    isActive: true,
    firstName: 'Mara',
    lastName: 'Okafor',
    email: 'mara@northwind.example',
  };
  const named = {
    ...listed,
    fullName: 'Mara Okafor',
    photoUrl: expect.any(String),
    photoVersion: 1,
    avatarColor: expect.any(Number),
  };
  // toEqual allows no further fields, so a job title or a nickname would make this fail. ann, who
  // isn't limited like this, shows hers.
  expect(people.get('Mara')).toEqual(named);
  expect(people.get('Ann')).toHaveProperty('jobTitle');
  const [{ memberships, userGroups } = {}] = await kaya.get<Partial<Space>[]>(`${CHAT}/spaces`);
  // Within a space the record is shorter still, without picture and full name.
  expect(memberships).toContainEqual({ user: listed, spaceId: space, viaUserGroups: [] });
  expect(userGroups).toContainEqual(expect.objectContaining({ name: 'Engineering', memberCount: null }));

  const socket = await kaya.listen();
  // mara's answer makes it a conversation of both, and only that opens the rest of her details.
  await mara.send('POST', messages, { body });
  await expect
    .poll(() => socket.events)
    .toContainEqual(expect.objectContaining({ type: 'UsersAdded', userIds: [mara.userId] }));
  expect((await peopleOf(kaya)).get('Mara')).toHaveProperty('jobTitle');
});

it('names whoever rings them, for as long as the call lasts', async () => {
  await forbid('allowDirectMessages');
  const direct = { type: 'Direct', memberUserIds: [ann.userId] };
  const talk = (await mara.send('POST', `${CHAT}/internalchats`, direct)).headers.get('Location');
  const started = await mara.send('POST', `${CHAT}/internalchats/${talk?.split('/').at(-1)}/calls`, {
    callType: 'VideoCall',
  });
  const call = `${CHAT}/calls/${started.headers.get('Location')?.split('/').at(-1)}`;
  const { token } = await mara.get<CallTokenRecord>(`${call}/token`);
  // Keeps mara in the call while kaya is being rung.
  const line = await TestLine.open(service, token);
  expect((await peopleOf(kaya)).has('Mara')).toBe(false);
  await mara.send('POST', `${call}/invitees`, { userIds: [kaya.userId] });
  const known = (await peopleOf(kaya)).get('Mara');
  expect(known).toHaveProperty('fullName', 'Mara Okafor');
  // Ringing gives away the name, but no further details.
  expect(known).not.toHaveProperty('jobTitle');
  // With mara gone the call is over, and so is the reason to know her name.
  line.send({ type: 'leave' });
  await expect.poll(async () => (await peopleOf(kaya)).has('Mara')).toBe(false);
});

it('tells them of everybody as soon as they may write to them', async () => {
  await forbid('allowDirectMessages');
  const socket = await kaya.listen();
  const list = `${ORG}/externalConnections/${connection}`;
  // Opening takes both orgs, so this only makes a proposal. People are introduced when the other
  // org accepts it below.
  await ann.send('PUT', `${list}/allowDirectMessages`, true);
  const owner = await signInForTest(service, 'kaya@lantern.example');
  const [proposal] = await owner.get<{ id: string }[]>(`${list}/amendments`);
  await owner.send('POST', `${list}/amendments/${proposal?.id}/accept`, {});
  const everybody = expect.arrayContaining([ann.userId, mara.userId]);
  await expect
    .poll(() => socket.events)
    .toContainEqual(expect.objectContaining({ type: 'UsersAdded', userIds: everybody }));
});

it('shows them nicknames only where the connection allows it', async () => {
  await ann.send('PATCH', `${ORG}/users/[user]`, { nickname: 'Annie' });
  expect((await peopleOf(kaya)).get('Ann')?.nickname).toBe('Annie');
  const socket = await kaya.listen();
  await forbid('allowNicknames');
  // Waits until the update for ann has arrived; before that, a missing nickname would mean
  // nothing.
  await expect
    .poll(() => socket.events)
    .toContainEqual(expect.objectContaining({ type: 'UserUpdated', userId: ann.userId }));
  const chats = await (await kaya.send('GET', `${CHAT}/user/internalchats`)).text();
  // Covers the events, including the update itself, and the chat list, which holds people as well.
  expect(JSON.stringify(socket.events) + chats).not.toContain('Annie');
  expect((await peopleOf(ann)).get('Ann')?.nickname).toBe('Annie');

  const inviterFor = async (caller: TestCaller) =>
    (await caller.get<ExternalConnection>(`${ORG}/externalConnections/${connection}`)).initiatedByUser;
  expect(await inviterFor(ann)).toHaveProperty('nickname', 'Annie');
  const owner = await signInForTest(service, 'kaya@lantern.example');
  // The invited org gets just name and address of the inviter, and toEqual makes sure of that.
  expect(await inviterFor(owner)).toEqual({ fullName: 'Ann Keller', email: 'ann@northwind.example' });

  await owner.send('PATCH', `${ORG}/users/[user]`, { nickname: 'Kay' });
  const invitedFor = async (caller: TestCaller) => {
    const list = `${ORG}/externalConnections/${connection}/externalOrgUsers`;
    return (await caller.get<User[]>(list)).find(({ id }) => id === owner.userId);
  };
  // The rule holds in the other direction too: the invited org sees its own nicknames, the host
  // doesn't.
  expect(await invitedFor(owner)).toHaveProperty('nickname', 'Kay');
  expect(await invitedFor(ann)).not.toHaveProperty('nickname');
});
