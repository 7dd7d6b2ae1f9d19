import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import type { CallRoom, CallRoomOrg } from '@common/protocol/call-room-records';

import { TestPerson, idOf } from '../../chat/testing';
import { RunningService } from '../../service';
import { startForTest } from '../../testing';
import { TestLine } from '../testing';

const EVERYBODY = { audienceType: 'Org' };

let service: RunningService;
let ann: TestPerson;
let ben: TestPerson;
let mara: TestPerson;
let lars: TestPerson;

beforeEach(async () => {
  service = await startForTest();
  [ann, ben, mara, lars] = await TestPerson.signInAll(service, 'ann', 'ben', 'mara', 'lars');
});
afterEach(() => service.close());

const makeRoom = async (audience: object = EVERYBODY, fields: object = {}) =>
  (await ann.send('POST', 'callRooms', { callType: 'VideoCall', audience, ...fields })).id;
const only = (lists: object) => ({ audienceType: 'Restricted', ...lists });
const sees = async (person: TestPerson, id: string) =>
  (await person.get<CallRoom[]>('callRooms')).some((room) => room.id === id);
const join = (person: TestPerson, id: string) =>
  person.caller.send('POST', `api/v1/orgs/[org]/callRooms/${id}/join`);

describe('the audience of a call room', () => {
  it('is whoever belongs to anything on its lists, and the creator', async () => {
    const space = await ann.makeSpace('Tests', ben);
    const channel = idOf(await ann.makeChannel(space, { memberUserIds: [ben.userId] }));
    const rooms = {
      space: await makeRoom(only({ spaceIds: [space] })),
      channel: await makeRoom(only({ channelIds: [channel] })),
      person: await makeRoom(only({ userIds: [ben.userId] })),
    };
    for (const id of Object.values(rooms)) {
      expect([await sees(ann, id), await sees(ben, id), await sees(mara, id)]).toEqual([true, true, false]);
      expect((await join(mara, id)).status).toBe(403);
      expect((await join(ben, id)).status).toBe(200);
    }
    // Neither nobody, nor so many that each list of rooms would take seconds.
    for (const userIds of [[], Array(1001).fill(ben.userId)]) {
      const room = { callType: 'VideoCall', audience: only({ userIds }) };
      expect((await ann.send('POST', 'callRooms', room)).status).toBe(400);
    }
  });

  it('follows the people of the spaces and groups on its lists', async () => {
    const space = await ann.makeSpace('Tests');
    const groups = 'adminapi/v1/orgs/[org]/userGroups';
    const group = idOf(
      (await ann.caller.send('POST', groups, { name: 'Testers' })).headers.get('Location') ?? '',
    );
    const [ofSpace, ofGroup] = [
      await makeRoom(only({ spaceIds: [space] })),
      await makeRoom(only({ userGroupIds: [group] })),
    ];
    await ann.send('POST', `spaces/${space}/memberships`, { userIdsToAdd: [ben.userId] });
    await ann.caller.send('POST', `${groups}/${group}/memberships`, { userIds: [ben.userId] });
    const heard = () => ben.heardOf('CallRoomUpdated').map(({ callRoom }) => callRoom.id);
    await expect.poll(heard).toEqual([ofSpace, ofGroup]);

    await ann.send('DELETE', `spaces/${space}/memberships/${ben.userId}`);
    await ann.caller.send('DELETE', `${groups}/${group}`);
    const lost = () => ben.heardOf('CallRoomAccessRemoved').map(({ callRoomId }) => callRoomId);
    await expect.poll(lost).toEqual([ofSpace, ofGroup]);
    // Nobody is kept from seeing a group that isn't there any more.
    expect(await ann.get<CallRoom>(`callRooms/${ofGroup}`)).toMatchObject({
      audience: { userGroupIds: [] },
      hiddenAudienceEntryCount: 0,
    });
  });

  it('names only the members whom the reader can see', async () => {
    const { id: space } = await ann.send('POST', 'spaces', { name: 'Secret' });
    const id = await makeRoom(only({ spaceIds: [space], userIds: [mara.userId] }));
    const read = (person: TestPerson) => person.get<CallRoom>(`callRooms/${id}`);
    expect(await read(ann)).toMatchObject({
      canManage: true,
      audience: { spaceIds: [space], userIds: [mara.userId] },
      audienceEntries: [{ kind: 'Space', name: 'Secret' }, { kind: 'User' }],
      hiddenAudienceEntryCount: 0,
    });
    const maras = await read(mara);
    expect(maras).toMatchObject({ audienceEntries: [{ kind: 'User' }], hiddenAudienceEntryCount: 1 });
    expect(maras).not.toHaveProperty('audience');
  });

  it('can become narrower, which takes the room from the others but nobody out of its call', async () => {
    const id = await makeRoom();
    const { token } = (await (await join(ben, id)).json()) as { token: string };
    const line = await TestLine.open(service, token);
    await ann.send('PATCH', `callRooms/${id}`, { audience: only({ userIds: [mara.userId] }) });
    await expect.poll(() => ben.heardOf('CallRoomAccessRemoved')).toMatchObject([{ callRoomId: id }]);
    expect(mara.heardOf('CallRoomAccessRemoved')).toEqual([]);
    expect((await join(ben, id)).status).toBe(403);
    // Somebody's sign-out makes the service look through all calls again.
    service.context.events.disconnect(() => false);
    line.send({ type: 'ping' });
    await expect.poll(() => line.of('pong')).toHaveLength(1);
    expect(line.of('closed')).toEqual([]);
  });
});

it('is made by whom the org’s setting names, and changed by its creator and the admins', async () => {
  const room = { callType: 'AudioCall', audience: EVERYBODY };
  expect((await mara.send('POST', 'callRooms', room)).status).toBe(403);
  const org = `adminapi/v1/orgs/[org]`;
  const settings = { ...(await ann.caller.get<object>(org)), callRoomCreatorGroups: ['Members'] };
  expect((await ann.caller.send('PUT', org, settings)).ok).toBe(true);
  const { id } = await mara.send('POST', 'callRooms', room);
  expect(await sees(lars, id)).toBe(true);
  expect((await lars.send('PATCH', `callRooms/${id}`, { name: 'Mine' })).status).toBe(403);
  expect((await mara.send('PATCH', `callRooms/${id}`, { name: 'Mine' })).status).toBe(204);
  expect((await ann.send('PATCH', `callRooms/${id}`, { name: null })).status).toBe(204);
  expect((await ann.get<CallRoom>(`callRooms/${id}`)).name).toBeNull();
});

it('shows its call to everybody who may join, and rings nobody', async () => {
  const id = await makeRoom();
  await expect.poll(() => ben.heardOf('CallRoomCreated')).toMatchObject([{ callRoom: { id } }]);
  const { token, callId } = (await (await join(ann, id)).json()) as { token: string; callId: string };
  await expect.poll(() => ben.heardOf('CallRoomUpdated')).not.toEqual([]);
  expect((await ben.get<CallRoom>(`callRooms/${id}`)).activeCall).toMatchObject({
    currentParticipantCount: 1,
    latestCallSession: { participants: [{ userId: ann.userId, participantStatus: 'Active' }] },
  });
  expect(await (await join(ben, id)).json()).toMatchObject({ callId });
  expect(ann.heardOf('HalvioCallSessionUpdated')[0]).toMatchObject({ callId, callRoomId: id });
  expect(ann.heardOf('HalvioCallSessionUpdated')[0]).not.toHaveProperty('channelId');
  expect((await ann.send('PATCH', `callRooms/${id}`, { callType: 'AudioCall' })).status).toBe(409);

  const line = await TestLine.open(service, token);
  line.send({ type: 'leave' });
  // Ben has a token but never comes.
  await expect
    .poll(async () => (await ben.get<CallRoom>(`callRooms/${id}`)).activeCall?.currentParticipantCount)
    .toBe(1);
  expect(ben.heardOf('HalvioCallRinging')).toEqual([]);
});

it('leads nowhere once it is deleted', async () => {
  const id = await makeRoom(EVERYBODY, { allowVisitors: true });
  const lookUp = () => fetch(`${service.url}/api/v1/callRooms/${id}/org`);
  expect((await (await lookUp()).json()) as CallRoomOrg).toEqual({
    orgId: ann.caller.orgId,
    orgName: 'Northwind Labs',
    allowVisitors: true,
  });
  expect((await ann.send('DELETE', `callRooms/${id}`)).status).toBe(204);
  await expect.poll(() => ben.heardOf('CallRoomRevoked')).toMatchObject([{ callRoom: { id } }]);
  expect([(await lookUp()).status, (await join(ann, id)).status, await sees(ann, id)]).toEqual([
    404,
    410,
    false,
  ]);
});
