import { beforeEach, expect, it } from 'vitest';

import type { AuthStateResponse } from '@common/protocol/auth-records';
import type { User } from '@common/protocol/people-records';

import { addFactor, factorsOf } from '../accounts/second-factors/factors';
import { RunningService } from '../service';
import { TestCaller, signInForTest, startForTest } from '../testing';

const USERS = 'adminapi/v1/orgs/[org]/users';

let service: RunningService;
let ann: TestCaller;
beforeEach(async () => {
  service = await startForTest();
  ann = await signInForTest(service, 'ann@northwind.example');
  return () => service.close();
});

const page = () => `${service.url}/registration-authenticate`;
const post = (path: string, body: object) =>
  ann.send('POST', `${USERS}/${path}`, { inviteRedirectUrl: page(), loginRedirectUrl: page(), ...body });
const mailsTo = (email: string) => service.context.outbox.list().filter((mail) => mail.to === email);
const people = async () => new Map((await ann.get<User[]>(USERS)).map((user) => [user.email, user]));

/** Follows the newest mail of somebody and registers. Answers with the status of that. */
async function register(email: string): Promise<number> {
  const link = new URL(mailsTo(email)[0]?.link ?? '');
  const send = (path: string, body: object, token?: string) =>
    fetch(`${service.url}/adminapi/v1/${path}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) },
      body: JSON.stringify(body),
    });
  const magic = { magic_links_token: link.searchParams.get('token') };
  const state = (await (await send('stytch/magic_links/authenticate', magic)).json()) as AuthStateResponse;
  const { org_id: orgId, user_id: userId } = state.member?.trusted_metadata ?? {};
  const profile = { firstName: 'Noa', lastName: 'Lind', password: 'harbour-Lantern-78' };
  const path = `orgs/${orgId}/users/${userId}/registration/complete`;
  return (await send(path, { ...profile, inviteRedirectUrl: page() }, state.session_token)).status;
}

it('lets in whoever follows an invitation, and tells the org once of all who were invited', async () => {
  const socket = await ann.listen();
  await post('invite', {
    newUsers: ['noa@new.example', 'Noa@new.example'],
    newGuests: ['guest@new.example'],
  });
  const [noa, guest] = ['noa@new.example', 'guest@new.example'].map(
    (email) => async () => (await people()).get(email),
  );
  expect([await noa?.(), await guest?.()]).toMatchObject([
    { status: 'invited', isGuestUser: false },
    { status: 'invited', isGuestUser: true },
  ]);
  await expect.poll(() => socket.events).toContainEqual(expect.objectContaining({ type: 'UsersAdded' }));
  expect(socket.events.filter(({ type }) => type === 'UsersAdded')).toMatchObject([
    { userIds: [(await noa?.())?.id, (await guest?.())?.id] },
  ]);
  expect(await register('noa@new.example')).toBe(204);
  expect(await noa?.()).toMatchObject({ status: 'active', fullName: 'Noa Lind' });
});

it('mails somebody again who is still missing, but invites nobody beside people who are here', async () => {
  await post('invite', { newUsers: ['noa@new.example'] });
  const before = (await people()).size;
  await post('invite', { newUsers: ['noa@new.example'] });
  const mixed = await post('invite', { newUsers: ['pia@new.example', 'Mara@northwind.example'] });
  expect([mixed.status, await mixed.json()]).toEqual([
    400,
    { error_message: 'Already in your organization: Mara@northwind.example' },
  ]);
  const { id } = (await people()).get('noa@new.example') ?? {};
  await post('sendWelcomeEmails', { userIds: [id, ann.userId] });
  expect([mailsTo('noa@new.example').length, mailsTo('mara@northwind.example').length]).toEqual([3, 0]);
  expect((await people()).size).toBe(before);
  expect((await post('sendWelcomeEmails', { userIds: [ann.userId] })).status).toBe(400);
});

it('lets people in as what they were invited last, without the roles of a former invitation', async () => {
  const noa = async () => (await people()).get('noa@new.example');
  await post('invite', { newUsers: ['noa@new.example'] });
  await ann.send('PUT', `${USERS}/${(await noa())?.id}/roles`, { roles: ['Member', 'Org Admin'] });
  await post('invite', { newGuests: ['noa@new.example'] });
  expect(await register('noa@new.example')).toBe(204);
  expect(await noa()).toMatchObject({ isGuestUser: true, roles: [{ role: 'Member' }], status: 'active' });
  // From now on only a conversion changes that.
  await post('bulk', { users: [{ email: 'noa@new.example' }] });
  expect((await noa())?.isGuestUser).toBe(true);
});

it('ends with the removal of whoever was invited', async () => {
  await post('invite', { newUsers: ['noa@new.example'] });
  await ann.send('DELETE', `${USERS}/${(await people()).get('noa@new.example')?.id}`);
  const token = new URL(mailsTo('noa@new.example')[0]?.link ?? '').searchParams.get('token');
  // Whoever follows the link again reads the same.
  for (let times = 0; times < 2; times++) {
    const answer = await fetch(`${service.url}/adminapi/v1/stytch/magic_links/authenticate`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ magic_links_token: token }),
    });
    expect([answer.status, await answer.json()]).toEqual([
      403,
      { error_message: 'This invitation has been withdrawn.' },
    ]);
  }
});

it('brings back somebody who was removed as the same user, without the rights, sessions and second factors of before', async () => {
  const ben = await signInForTest(service, 'ben@northwind.example');
  addFactor(
    service.context.db,
    { id: '', memberId: ben.userId },
    { method: 'SmsOtp', content: '+41441234567' },
  );
  await ann.send('DELETE', `${USERS}/${ben.userId}`);
  await post('invite', { newUsers: ['ben@northwind.example'] });
  expect((await people()).get('ben@northwind.example')).toMatchObject({
    id: ben.userId,
    fullName: 'Ben Sato',
    status: 'invited',
    roles: [{ role: 'Member' }],
  });
  expect(await register('ben@northwind.example')).toBe(204);
  expect((await ben.send('GET', USERS)).status).toBe(401);
  expect(factorsOf(service.context.db, ben.userId)).toEqual([]);
});

it('is all that somebody gets from the org until they accept it, and the org learns nothing about them', async () => {
  const vera = await signInForTest(service, 'vera@harbour.example');
  const { events } = await vera.listen();
  const travel = (timezone: string) => vera.send('PUT', 'adminapi/v1/person/settings', { timezone });
  await post('invite', { newUsers: ['vera@harbour.example'] });
  const invited = async () => (await people()).get('vera@harbour.example');
  const chats = 'api/v1/orgs/[org]/internalchats';
  const memberUserIds = [ann.userId, (await invited())?.id];
  const chat = await ann.send('POST', chats, { type: 'Direct', memberUserIds });
  const path = `${chats}/${chat.headers.get('Location')?.split('/').at(-1)}`;
  const write = (text: string) =>
    ann.send('POST', `${path}/messages`, { body: [{ type: 'TextMessageBlock', text }] });

  await write('Your password ends today');
  expect((await ann.send('POST', `${path}/calls`, { callType: 'VideoCall' })).status).toBe(403);
  await travel('Asia/Tokyo');
  await expect.poll(() => events.map(({ type }) => type)).toContain('PersonSettingsUpdated');
  expect(events.filter(({ type }) => /Push|Ringing|ReadInformation/.test(type))).toEqual([]);
  expect((await invited())?.timezone).toBeUndefined();

  expect(await register('vera@harbour.example')).toBe(204);
  expect((await invited())?.timezone).toBe('Asia/Tokyo');
  await write('Welcome');
  await expect.poll(() => events.filter(({ type }) => type === 'PushNotification')).toHaveLength(1);
});

it('imports a file again without adding anybody twice, and checks each row itself', async () => {
  const row = (index: number) => ({ email: `p${index}@new.example`, firstName: 'Pia', lastName: 'Holm' });
  const rows = (from: number, to: number) =>
    Array.from({ length: to - from }, (_, index) => row(from + index));
  const before = (await people()).size;
  const send = async (users: readonly object[]) => (await post('bulk', { users })).status;
  expect([await send(rows(0, 50)), await send(rows(0, 50)), await send(rows(50, 70))]).toEqual([
    204, 204, 204,
  ]);
  expect((await people()).size).toBe(before + 70);
  expect(mailsTo('p0@new.example')).toHaveLength(1);
  expect([
    await send(rows(70, 121)),
    await send([row(71), { ...row(72), firstName: 'P' }]),
    await send([{ firstName: 'Pia' }]),
  ]).toEqual([400, 400, 400]);
  expect((await people()).size).toBe(before + 70);
});

it('is for those who may invite, leads only to the client, and tells nothing of other orgs', async () => {
  const mara = await signInForTest(service, 'mara@northwind.example');
  const body = { newUsers: ['noa@new.example'], inviteRedirectUrl: page() };
  expect((await mara.send('POST', `${USERS}/invite`, body)).status).toBe(403);
  const elsewhere = { newUsers: ['noa@new.example'], inviteRedirectUrl: 'https://elsewhere.example/' };
  expect((await post('invite', elsewhere)).status).toBe(400);
  expect(mailsTo('noa@new.example')).toEqual([]);

  const emailAddresses = ['mara@northwind.example', 'milo@harbour.example'];
  expect(await (await post('accountReport', { emailAddresses })).json()).toEqual([
    { emailAddress: 'mara@northwind.example', isInOrg: true, isPending: false },
    { emailAddress: 'milo@harbour.example', isInOrg: false, isPending: false },
  ]);
});
