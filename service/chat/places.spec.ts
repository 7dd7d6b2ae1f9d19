import type { ChatSection, HalvioRequest, InternalChat, Space } from '@client/core/records/chat-records';
import type { UserPresence } from '@client/core/records/people-records';
import { afterAll, beforeAll, expect, it } from 'vitest';

import { RunningService, startService } from '../service';
import { PIXEL_URL } from '../testing';
import { TestPerson, idOf } from './testing';

let service: RunningService;
let ann: TestPerson;
let lars: TestPerson;
let lea: TestPerson;
let space: string;

beforeAll(async () => {
  service = await startService({ port: 0, data: 'memory' });
  ann = await TestPerson.signIn(service, 'ann@northwind.example');
  lars = await TestPerson.signIn(service, 'lars@northwind.example');
  lea = await TestPerson.signIn(service, 'lea@northwind.example');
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
  const { memberships } = await lars.get<Space>(`spaces/${id}`);
  const outsiders = memberships?.filter(
    ({ user }) => user.isGuestUser || user.isConnectedUser || user.userType !== 'Internal',
  );
  expect([memberships?.some(({ user }) => user.id === lea.userId), outsiders]).toEqual([true, []]);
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
  expect((await ann.send('POST', approve, null)).status).toBe(204);
  await expect.poll(() => lars.heardOf('HalvioRequestCompleted')[0]?.status).toBe('Approved');
  expect((await lars.send('PATCH', `spaces/${space}`, { purpose: 'Now I may' })).status).toBe(200);
});

it('leaves a guest a guest when their role is taken back', async () => {
  const oskar = await TestPerson.signIn(service, 'oskar@lindaudit.example');
  const membership = `spaces/${space}/memberships`;
  await ann.send('POST', membership, { userIdsToAdd: [oskar.userId] });
  await ann.send('PUT', `${membership}/${oskar.userId}/role`, { role: 'Administrator' });
  const request = { type: 'RemoveRoleRequest', targetUserId: oskar.userId };
  const { id } = await ann.send('POST', `spaces/${space}/requests`, request);
  await ann.send('POST', `spaces/${space}/requests/${id}/approve`, null);
  const { memberships } = await ann.get<Space>(`spaces/${space}`);
  expect(memberships?.find(({ user }) => user.id === oskar.userId)?.role).toBe('Guest');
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
