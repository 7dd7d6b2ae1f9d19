import { afterAll, beforeAll, expect, it } from 'vitest';

import { isOutsider } from '@common/people/is-outsider';
import type { ChatSection, HalvioRequest, InternalChat, Space } from '@common/protocol/chat-records';
import type { User, UserPresence } from '@common/protocol/people-records';
import type { ScopedRole } from '@common/protocol/permission';

import { RunningService } from '../service';
import { PIXEL_URL, startForTest } from '../testing';
import { TestPerson, idOf } from './testing';

let service: RunningService;
let ann: TestPerson;
let lars: TestPerson;
let lea: TestPerson;
let space: string;

beforeAll(async () => {
  service = await startForTest();
  [ann, lars, lea] = await TestPerson.signInAll(service, 'ann', 'lars', 'lea');
  space = (await ann.send('POST', 'spaces', { name: 'Places', iconEmoji: 'leaf', iconColor: 3 })).id;
});
afterAll(() => service.close());

it('lets people into a space and its open channels, and out of both again', async () => {
  const channel = await ann.makeChannel(space, { type: 'Public', name: 'everybody' });
  await ann.send('PATCH', channel, { autoMembership: true });
  await ann.send('POST', `spaces/${space}/memberships`, { userIdsToAdd: [lars.userId, lea.userId] });
  await expect
    .poll(() => lars.heard.map(({ type }) => type))
    .toEqual(
      expect.arrayContaining([
        'SpaceMembersAdded',
        'ScopedRoleSet',
        'ChatSectionCreated',
        'InternalChatMembersAdded',
      ]),
    );
  // Whoever is new themselves reads who else is there.
  const newAt = (one: TestPerson) =>
    (['SpaceMembersAdded', 'InternalChatMembersAdded'] as const).map((type) =>
      one
        .heardOf(type)
        .at(-1)
        ?.users.map(({ id }) => id),
    );
  const both = [lars.userId, lea.userId];
  await expect.poll(() => newAt(ann)).toEqual([both, both]);
  expect(newAt(lars)).toEqual([[lars.userId], [lars.userId]]);
  expect((await lars.send('PATCH', `spaces/${space}`, { name: 'Mine' })).status).toBe(403);
  expect((await lars.get<Space>(`spaces/${space}`)).memberships).toHaveLength(3);

  await ann.send('DELETE', `spaces/${space}/memberships/${lea.userId}`);
  await expect.poll(() => lea.heardOf('SpaceMembersRemoved')[0]?.userIds).toEqual([lea.userId]);
  await expect(lea.get(`spaces/${space}`)).rejects.toThrow('404');
  const mine = await lea.get<InternalChat[]>('user/internalchats');
  expect(mine.some(({ id }) => id === idOf(channel))).toBe(false);
});

it('tells whoever leaves and comes back what became of their sections', async () => {
  const channel = await ann.makeChannel(space);
  const mara = await TestPerson.signIn(service, 'mara@northwind.example');
  const membership = `spaces/${space}/memberships`;
  const join = async () => {
    await ann.send('POST', membership, { userIdsToAdd: [mara.userId] });
    await ann.send('POST', `${channel}/memberships`, { userIdsToAdd: [mara.userId] });
  };
  await join();
  const own = { name: 'Mine', type: 'Channel', spaceId: space };
  const { id: sectionId } = await mara.send('POST', 'user/internalchats/sections', own);
  await mara.send('PATCH', `user/internalchats/sections/${sectionId}`, { chatIds: [idOf(channel)] });
  await mara.send('DELETE', `${channel}/user/membership`);
  await expect
    .poll(() => mara.heardOf('ChatSectionUpdated').map(({ chatIds }) => chatIds))
    .toEqual([[idOf(channel)], []]);

  await mara.send('DELETE', `${membership}/${mara.userId}`);
  await join();
  const joined = () =>
    mara.heardOf('InternalChatMembersAdded').filter(({ internalChatId }) => internalChatId === idOf(channel));
  await expect.poll(joined).toHaveLength(2);
  const known = new Set(mara.heardOf('ChatSectionCreated').map((section) => section.sectionId));
  mara.heardOf('ChatSectionRemoved').forEach((section) => known.delete(section.sectionId));
  const listed = await mara.get<ChatSection[]>('user/internalchats/sections');
  expect([...known]).toEqual(listed.filter(({ spaceId }) => spaceId === space).map(({ id }) => id));
});

it('takes in all teammates when it says so, and nobody from outside', async () => {
  const { id } = await ann.send('POST', 'spaces', { name: 'Everybody', autoMembership: true });
  const { memberships = [] } = await lars.get<Space>(`spaces/${id}`);
  const memberIds = new Set(memberships.map(({ user }) => user.id));
  const users = await ann.caller.get<User[]>('adminapi/v1/orgs/[org]/users');
  const outsiders = users.filter((user) => isOutsider(user) || user.userType !== 'Internal');
  expect(memberIds.has(lea.userId)).toBe(true);
  expect(outsiders.filter((user) => memberIds.has(user.id))).toEqual([]);
});

it('shows a picture as the icon until somebody chooses a symbol', async () => {
  const icon = () => ann.caller.send('GET', `api/v1/orgs/[org]/spaces/${space}/icon?version=1`);
  expect((await ann.send('POST', `spaces/${space}/icon`, { imageData: 'aGVsbG8=' })).status).toBe(400);
  await ann.send('POST', `spaces/${space}/icon`, { imageData: PIXEL_URL });
  expect((await icon()).headers.get('content-type')).toBe('image/png');
  expect(await ann.get<Space>(`spaces/${space}`)).toMatchObject({ hasIconImage: true, iconImageVersion: 1 });
  await ann.send('PATCH', `spaces/${space}`, { iconEmoji: 'flower', iconColor: 4 });
  expect((await icon()).status).toBe(404);
  await expect
    .poll(() => lars.heardOf('SpaceUpdated').at(-1))
    .toMatchObject({
      name: 'Places',
      iconEmoji: 'flower',
      hasIconImage: false,
    });
});

it('brings a member’s wish for a role to those who may grant it', async () => {
  const request = { type: 'SetRoleRequest', requestedRole: 'Administrator', targetUserId: lars.userId };
  const { id } = await lars.send('POST', `spaces/${space}/requests`, request);
  await expect
    .poll(() => [ann, lars].map((one) => one.heardOf('HalvioRequestCreated')[0]?.recipientCanCompleteRequest))
    .toEqual([true, false]);
  expect(await lars.get<HalvioRequest[]>('halvioRequests', { $filter: "Status eq 'Pending'" })).toEqual([]);
  const approve = `spaces/${space}/requests/${id}/approve`;
  expect((await lars.send('POST', approve, null)).status).toBe(403);
  expect((await ann.send('POST', approve, null)).status).toBe(200);
  await expect.poll(() => lars.heardOf('HalvioRequestCompleted')[0]?.status).toBe('Approved');
  expect((await lars.send('PATCH', `spaces/${space}`, { purpose: 'Now I may' })).status).toBe(200);
});

it('files the same wish only once', async () => {
  const wish = { type: 'SetRoleRequest', requestedRole: 'Owner', targetUserId: lars.userId };
  const file = async () => (await lars.send('POST', `spaces/${space}/requests`, wish)).id;
  const id = await file();
  expect(await file()).toBe(id);
  expect(await ann.get('halvioRequests')).toHaveLength(1);
  await ann.send('POST', `spaces/${space}/requests/${id}/deny`, null);
  expect(await ann.get('halvioRequests')).toEqual([]);
});

it('gives whoever is brought back the role they had, as far as the one who adds them may grant it', async () => {
  const memberships = `spaces/${space}/memberships`;
  const [mara, priya, noor] = await TestPerson.signInAll(service, 'mara', 'priya', 'noor');
  await ann.send('POST', memberships, { userIdsToAdd: [mara, priya, noor].map(({ userId }) => userId) });
  const channel = await ann.makeChannel(space, { type: 'Public', name: 'coming-back' });
  const add = (by: TestPerson, who: TestPerson) =>
    by.send('POST', `${channel}/memberships`, { userIdsToAdd: [who.userId] });
  const setRole = (who: TestPerson, role: string) =>
    ann.send('PUT', `${channel}/memberships/${who.userId}/role`, { role });
  const roleOf = async ({ userId }: TestPerson) => {
    const { memberships: members } = await ann.get<InternalChat>(`user/internalchats/${idOf(channel)}`, {
      $expand: 'Memberships',
    });
    return members?.find(({ user }) => user.id === userId)?.role;
  };
  const toldRoles = ({ userId }: TestPerson) =>
    ann
      .heardOf('InternalChatMembersAdded')
      .filter(({ internalChatId }) => internalChatId === idOf(channel))
      .flatMap(({ users }) => users.flatMap(({ id, role }) => (id === userId ? role : [])));

  await add(ann, mara);
  await setRole(mara, 'Moderator');
  await ann.send('DELETE', `${channel}/memberships/${mara.userId}`);
  await add(ann, mara);
  expect(await roleOf(mara)).toBe('Moderator');
  await expect.poll(() => toldRoles(mara)).toEqual(['Contributor', 'Moderator']);

  // An owner who is added again by an admin becomes an admin. Somebody who joins by themselves loses the
  // former role for good.
  await add(ann, priya);
  await add(ann, noor);
  await setRole(priya, 'Owner');
  await setRole(noor, 'Administrator');
  await ann.send('DELETE', `${channel}/memberships/${priya.userId}`);
  await add(noor, priya);
  expect(await roleOf(priya)).toBe('Administrator');
  await setRole(priya, 'Owner');
  await ann.send('DELETE', `${channel}/memberships/${priya.userId}`);
  await priya.send('POST', `${channel}/user/membership`);
  expect(await roleOf(priya)).toBe('Contributor');
  await priya.send('DELETE', `${channel}/user/membership`);
  await add(ann, priya);
  expect(await roleOf(priya)).toBe('Contributor');
});

it('leaves no channel to an app alone', async () => {
  const people = await ann.caller.get<User[]>('adminapi/v1/orgs/[org]/users');
  const bot = people.find(({ userType }) => userType === 'IntegrationBot')?.id ?? '';
  await ann.send('POST', `spaces/${space}/memberships`, { userIdsToAdd: [bot, lars.userId] });
  const channel = await ann.makeChannel(space, { memberUserIds: [bot, lars.userId] });
  await ann.send('PUT', `${channel}/memberships/${bot}/role`, { role: 'Owner' });
  const leave = async (who: TestPerson) => (await who.send('DELETE', `${channel}/user/membership`)).status;
  expect(await leave(ann)).toBe(403);
  await ann.send('PUT', `${channel}/memberships/${lars.userId}/role`, { role: 'Owner' });
  expect([await leave(ann), await leave(lars)]).toEqual([204, 403]);
});

it('marks whoever a request is about, until it ends with their membership or the channel', async () => {
  const jonah = await TestPerson.signIn(service, 'jonah@northwind.example');
  await ann.send('POST', `spaces/${space}/memberships`, { userIdsToAdd: [jonah.userId] });
  const channel = await ann.makeChannel(space, { name: 'wishes', memberUserIds: [jonah.userId] });
  const wish = { type: 'SetRoleRequest', requestedRole: 'Moderator', targetUserId: jonah.userId };
  const pending = async () => {
    const [chat, { memberships: ofSpace }] = await Promise.all([
      ann.get<InternalChat>(`user/internalchats/${idOf(channel)}`, { $expand: 'Memberships' }),
      ann.get<Space>(`spaces/${space}`),
    ]);
    return [chat.memberships, ofSpace].map((members) =>
      members?.filter(({ hasPendingRequest }) => hasPendingRequest).map(({ user }) => user.id),
    );
  };
  const ended = () => ann.heardOf('HalvioRequestDeleted').map(({ requestId }) => requestId);

  const first = await jonah.send('POST', `${channel}/requests`, wish);
  expect(await pending()).toEqual([[jonah.userId], [jonah.userId]]);
  await jonah.send('DELETE', `${channel}/user/membership`);
  await expect.poll(ended).toEqual([first.id]);
  expect(ann.heardOf('HalvioRequestDeleted')[0]?.request?.targetUserId).toBe(jonah.userId);
  expect(await pending()).toEqual([[], []]);

  await ann.send('POST', `${channel}/memberships`, { userIdsToAdd: [jonah.userId] });
  const second = await jonah.send('POST', `${channel}/requests`, wish);
  await ann.send('POST', `${channel}/archive`, null);
  await expect.poll(ended).toEqual([first.id, second.id]);
  expect(await ann.get('halvioRequests')).toEqual([]);
});

it('tells admins of the org what they may change in a channel where they are simple members', async () => {
  const ben = await TestPerson.signIn(service, 'ben@northwind.example');
  const userIds = { userIdsToAdd: [ben.userId, lars.userId] };
  const channel = await ann.makeChannel(space);
  await ann.send('POST', `spaces/${space}/memberships`, userIds);
  await ann.send('POST', `${channel}/memberships`, userIds);
  for (const [{ caller }, canEdit] of [
    [ben, true],
    [lars, false],
  ] as const) {
    const scope = `orgs/${caller.orgId}`;
    const path = `adminapi/v1/orgs/[org]/users/[user]/scopedRoles?scope=${scope}`;
    const roles = await caller.get<ScopedRole[]>(path);
    const here = roles.find((role) => role.scope.endsWith(idOf(channel)))?.role.permissions;
    expect(here?.includes('halvio.channel|update')).toBe(canEdit);
    const { status } = await caller.send('PATCH', `api/v1/orgs/[org]/${channel}`, { purpose: 'Ours' });
    expect(status < 300).toBe(canEdit);
  }
});

it('brings a wish in a private channel to the owners of its space, who are not in it', async () => {
  const [mara, priya] = await TestPerson.signInAll(service, 'mara', 'priya');
  const { id: spaceId } = await ann.send('POST', 'spaces', { name: 'Quiet' });
  const memberships = `spaces/${spaceId}/memberships`;
  await ann.send('POST', memberships, { userIdsToAdd: [mara.userId, priya.userId, lea.userId] });
  await ann.send('PUT', `${memberships}/${mara.userId}/role`, { role: 'Owner' });
  const channel = await priya.makeChannel(spaceId, { memberUserIds: [lea.userId] });
  const wish = { type: 'SetRoleRequest', requestedRole: 'Moderator', targetUserId: lea.userId };
  const { id } = await lea.send('POST', `${channel}/requests`, wish);
  await expect
    .poll(() => mara.heardOf('HalvioRequestCreated').map(({ requestId }) => requestId))
    .toEqual([id]);
  // The last owner's role can't even be asked for.
  const removal = { type: 'RemoveRoleRequest', targetUserId: priya.userId };
  expect((await lea.send('POST', `${channel}/requests`, removal)).status).toBe(403);
});

it.each([
  ['oskar@lindaudit.example', 'Northwind Labs', 'Contributor'],
  ['kaya@lantern.example', 'Northwind Labs', 'Guest'],
])('leaves %s of %s the role %s when a request takes theirs', async (email, org, role) => {
  const { userId } = await TestPerson.signIn(service, email, org);
  const membership = `spaces/${space}/memberships`;
  await ann.send('POST', membership, { userIdsToAdd: [userId] });
  await ann.send('PUT', `${membership}/${userId}/role`, { role: 'Administrator' });
  const request = { type: 'RemoveRoleRequest', targetUserId: userId };
  const { id } = await ann.send('POST', `spaces/${space}/requests`, request);
  await ann.send('POST', `spaces/${space}/requests/${id}/approve`, null);
  const { memberships } = await ann.get<Space>(`spaces/${space}`);
  expect(memberships?.find(({ user }) => user.id === userId)?.role).toBe(role);
});

it('takes no role through a request from before that doesn’t name it', async () => {
  const userIds = [lars.userId, lea.userId];
  const { id: spaceId } = await ann.send('POST', 'spaces', { name: 'Risen' });
  const membership = `spaces/${spaceId}/memberships`;
  await ann.send('POST', membership, { userIdsToAdd: userIds });
  await ann.send('PUT', `${membership}/${lea.userId}/role`, { role: 'Administrator' });
  const wish = { type: 'SetRoleRequest', requestedRole: 'Administrator', targetUserId: lars.userId };
  const { id } = await lars.send('POST', `spaces/${spaceId}/requests`, wish);
  await ann.send('PUT', `${membership}/${lars.userId}/role`, { role: 'Owner' });
  const approve = `api/v1/orgs/[org]/spaces/${spaceId}/requests/${id}/approve`;
  expect(await (await lea.caller.send('POST', approve, null)).json()).toEqual({ isOutdated: true });
  const { memberships } = await ann.get<Space>(`spaces/${spaceId}`);
  expect(memberships?.find(({ user }) => user.id === lars.userId)).toMatchObject({ role: 'Owner' });
  expect(memberships?.some(({ hasPendingRequest }) => hasPendingRequest)).toBe(false);
});

it('tells everybody of a snooze, and the person alone of their settings', async () => {
  const settings = 'user/internalchats/globalNotificationSettings';
  await lars.send('POST', `${settings}/snooze`, { snoozeTimeInMinutes: 20 });
  await expect.poll(() => ann.heardOf('DoNotDisturbStarted')[0]?.userId).toBe(lars.userId);
  await expect.poll(() => lars.heardOf('GlobalNotificationSettingUpdated')[0]?.isDndActive).toBe(true);
  expect(await ann.get<UserPresence>(`views/internalUserPresences/${lars.userId}`)).toMatchObject({
    isDoNotDisturbActive: true,
  });
  await lars.send('POST', `${settings}/resume`, {});
  await expect.poll(() => ann.heardOf('DoNotDisturbEnded')).toHaveLength(1);
  expect(ann.heardOf('GlobalNotificationSettingUpdated')).toEqual([]);
});
