import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import type { CallRecord, CallSession, CallTokenRecord } from '@common/protocol/call-records';
import type { InternalChat } from '@common/protocol/chat-records';
import type { User } from '@common/protocol/people-records';

import { TestPerson } from '../chat/testing';
import { RunningService } from '../service';
import { startForTest } from '../testing';
import { TestLine, letPass } from './testing';

const VIDEO = { callType: 'VideoCall' };

let service: RunningService;
let ann: TestPerson;
let ben: TestPerson;
let mara: TestPerson;
/** Ann, who has another of her orgs open. */
let annElsewhere: TestPerson;
/** Where the calls of a direct message of Ben and Ann are. */
let direct: string;

beforeEach(async () => {
  service = await startForTest();
  [ann, ben, mara] = await TestPerson.signInAll(service, 'ann', 'ben', 'mara');
  annElsewhere = await TestPerson.signIn(service, 'ann@northwind.example', 'Lantern Studio');
  direct = `internalchats/${await talk(ben, ann)}/calls`;
});
afterEach(async () => {
  vi.useRealTimers();
  await service.close();
});

const talk = async (...[first, ...others]: [TestPerson, ...TestPerson[]]) =>
  (
    await first.send('POST', 'internalchats', {
      type: 'Direct',
      memberUserIds: others.map((one) => one.userId),
    })
  ).id;

async function enter(person: TestPerson, callPath: string): Promise<TestLine> {
  const { token } = await person.get<CallTokenRecord>(`${callPath}/token`);
  return TestLine.open(service, token);
}

async function decline(person: TestPerson, callPath: string): Promise<void> {
  const { token } = await person.get<CallTokenRecord>(`${callPath}/token`);
  await fetch(`${service.url}/api/v1/calls/rejections`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ token }),
  });
}

/** The last session that somebody has heard of: each person's status, and whether it is over. */
function heardSession(person: TestPerson) {
  const session = person.heardOf('HalvioCallSessionUpdated').at(-1);
  const statusOf = ({ userId }: TestPerson) =>
    session?.participants?.find((one) => one.userId === userId)?.participantStatus;
  return {
    ann: statusOf(ann),
    ben: statusOf(ben),
    mara: statusOf(mara),
    isOver: Boolean(session?.endedDateTime),
  };
}

describe('the call of a channel', () => {
  let channel: string;
  beforeEach(async () => {
    const space = await ann.makeSpace('Tests', ben);
    channel = await ann.makeChannel(space, { memberUserIds: [ben.userId] });
  });

  it('is one call, however many start it, and its message tells how it goes', async () => {
    const starts = await Promise.all([ann, ben].map((one) => one.send('POST', `${channel}/call`, VIDEO)));
    const [{ id: callId } = { id: '' }] = starts;
    expect(starts).toEqual([
      { status: 204, id: callId },
      { status: 204, id: callId },
    ]);
    expect(await ben.get<CallRecord>(`${channel}/call`)).toEqual({ id: callId, callType: 'VideoCall' });

    const message = await ben.newest(channel);
    const { callSessionId = '' } = message.body[0] ?? {};
    expect(message).toMatchObject({
      isBotMessage: true,
      body: [{ type: 'HalvioCallMessageBlock', callId, halvioCallId: callId }],
    });
    expect(message).not.toHaveProperty('userId');
    await expect
      .poll(() => ben.heardOf('HalvioCallStarted'))
      .toMatchObject([{ callId, callSessionId, channelId: message.chatId }]);
    expect(ben.heardOf('HalvioCallRinging')).toEqual([]);

    const anns = await enter(ann, `${channel}/call`);
    const bens = await enter(ben, `${channel}/call`);
    const chat = () => ann.get<InternalChat>(`user/internalchats/${message.chatId}`);
    expect((await chat()).latestHalvioCall).toEqual({
      id: callId,
      status: 'InProgress',
      latestCallSessionId: callSessionId,
    });
    anns.send({ type: 'leave' });
    await expect.poll(() => heardSession(ben)).toMatchObject({ ann: 'Left', ben: 'Active', isOver: false });
    bens.send({ type: 'leave' });
    await expect.poll(() => ann.heardOf('HalvioCallEnded')).toMatchObject([{ callId }]);

    expect((await chat()).latestHalvioCall?.status).toBe('Ended');
    expect((await ann.newest(channel)).body[0]?.endedDateTime).toBeTruthy();
    expect(await ann.get<CallSession>(`${channel}/call/sessions/${callSessionId}`)).toMatchObject({
      currentParticipantCount: 0,
      peakParticipants: 2,
    });
    expect((await ann.send('GET', `${direct}/${callId}/token`)).status).toBe(404);
    expect((await ann.send('GET', `internalchats/${message.chatId}/calls/${callId}/token`)).status).toBe(410);
  });

  it('shows everybody in the org who is in a call', async () => {
    const isInCall = async () =>
      (await mara.caller.get<User>(`adminapi/v1/orgs/[org]/users/${ann.userId}`)).isInCall;
    await ann.send('POST', `${channel}/call`, VIDEO);
    const line = await enter(ann, `${channel}/call`);
    expect(await isInCall()).toBe(true);
    line.send({ type: 'leave' });
    await expect
      .poll(() => mara.heard.filter(({ type }) => String(type) === 'UserIsInCallUpdated'))
      .toMatchObject([{ isInCall: true }, { isInCall: false }]);
    expect(await isInCall()).toBe(false);
  });

  it('is started only by people who can post, and joined by all', async () => {
    await ann.send('PATCH', channel, { groupsThatCanPost: 'AdminsAndModerators' });
    expect((await ben.send('POST', `${channel}/call`, VIDEO)).status).toBe(403);
    const { id } = await ann.send('POST', `${channel}/call`, VIDEO);
    expect(await ben.send('POST', `${channel}/call`, VIDEO)).toEqual({ status: 204, id });
  });

  it('ends when whoever has started it never comes', async () => {
    await ann.send('POST', `${channel}/call`, VIDEO);
    await letPass(21);
    await expect.poll(() => ben.heardOf('HalvioCallEnded')).toHaveLength(1);
  });
});

describe('a call in a direct message', () => {
  it('rings the other person in all their orgs, until they answer in one window', async () => {
    const { id: callId } = await ben.send('POST', direct, VIDEO);
    await enter(ben, `${direct}/`);
    for (const window of [ann, annElsewhere]) {
      await expect
        .poll(() => window.heardOf('HalvioCallRinging'))
        .toMatchObject([{ callId, orgId: ben.caller.orgId, callerUserId: ben.userId }]);
      await expect
        .poll(() => window.heardOf('PushNotification'))
        .toMatchObject([
          { notificationType: 'HalvioCallRinging', additionalProperties: { halvioCallId: callId } },
        ]);
    }
    expect(ben.heardOf('HalvioCallRinging')).toEqual([]);
    await enter(ann, `${direct}/`);
    await expect.poll(() => ben.heardOf('HalvioCallAnswered')).toMatchObject([{ userId: ann.userId }]);
    await expect.poll(() => annElsewhere.heardOf('HalvioCallStoppedRinging')).toMatchObject([{ callId }]);
    await expect.poll(() => heardSession(ben)).toMatchObject({ ann: 'Active', ben: 'Active' });
  });

  it.each([
    ['hangs up', true, (line: TestLine) => line.send({ type: 'leave' })],
    ['has waited for 45 seconds', false, (line: TestLine) => letPass(45, line)],
  ])('is missed when the caller %s', async (_what, isOver, act) => {
    await ben.send('POST', direct, VIDEO);
    await act(await enter(ben, `${direct}/`));
    await expect.poll(() => heardSession(ann)).toMatchObject({ ann: 'Missed', isOver });
    await expect.poll(() => annElsewhere.heardOf('HalvioCallStoppedRinging')).toHaveLength(1);
  });

  it('can be declined without joining it', async () => {
    const { id } = await ben.send('POST', direct, VIDEO);
    expect(await ann.get<CallRecord>(`${direct}/`)).toEqual({ id, callType: 'VideoCall' });
    await enter(ben, `${direct}/`);
    await decline(ann, `${direct}/`);
    await expect.poll(() => ben.heardOf('HalvioCallRejected')).toMatchObject([{ userId: ann.userId }]);
    await expect
      .poll(() => heardSession(ben))
      .toMatchObject({ ann: 'Rejected', ben: 'Active', isOver: false });
  });

  it('is declined also when the caller gives up while the refusal is on its way', async () => {
    const { id } = await ben.send('POST', direct, VIDEO);
    const line = await enter(ben, `${direct}/`);
    line.send({ type: 'leave' });
    await expect.poll(() => heardSession(ann)).toMatchObject({ ann: 'Missed', isOver: true });
    await decline(ann, `${direct}/${id}`);
    await expect.poll(() => heardSession(ben)).toMatchObject({ ann: 'Rejected', ben: 'Left', isOver: true });
  });

  it('ends when the caller gives up before their line is open, but not by a late refusal', async () => {
    await ben.send('POST', direct, VIDEO);
    await decline(ben, `${direct}/`);
    await expect.poll(() => heardSession(ann)).toMatchObject({ ann: 'Missed', isOver: true });

    await ben.send('POST', direct, VIDEO);
    await enter(ben, `${direct}/`);
    await decline(ben, `${direct}/`);
    await expect
      .poll(() => heardSession(ann))
      .toMatchObject({ ann: 'Ringing', ben: 'Active', isOver: false });
  });

  const settings = 'user/internalchats/globalNotificationSettings';
  it.each([
    [
      'have snoozed their notifications',
      () => ann.send('POST', `${settings}/snooze`, { snoozeTimeInMinutes: 30 }),
      [],
    ],
    ['want none at this hour', () => ann.send('PUT', settings, { notificationHours: [] }), []],
    [
      'have muted all sounds',
      () => ann.send('PUT', settings, { isSoundMuted: true }),
      [{ isSoundMuted: true }],
    ],
  ])('makes no sound at people who %s', async (_what, act, pushed) => {
    expect((await act()).status).toBeLessThan(300);
    await ben.send('POST', direct, VIDEO);
    await expect.poll(() => ann.heardOf('HalvioCallRinging')).toHaveLength(1);
    await expect.poll(() => ann.heardOf('HalvioCallSessionUpdated').length).toBeGreaterThan(0);
    expect(ann.heardOf('PushNotification')).toMatchObject(pushed);
  });
});

describe('an invitation to a call', () => {
  it('rings somebody from outside the chat, who may join for as long as the call lasts', async () => {
    const { id: callId } = await ben.send('POST', direct, VIDEO);
    const line = await enter(ben, `${direct}/`);
    const token = `calls/${callId}/token`;
    const invite = (person: TestPerson) =>
      person.send('POST', `calls/${callId}/invitees`, { userIds: [mara.userId] });
    expect((await mara.send('GET', token)).status).toBe(404);
    expect((await ann.send('GET', token)).status).toBe(200);
    expect((await invite(ann)).status).toBe(403);

    expect((await invite(ben)).status).toBe(204);
    await expect
      .poll(() => mara.heardOf('HalvioCallRinging'))
      .toMatchObject([{ callId, isInvite: true, invitedByUserId: ben.userId, participantCount: 1 }]);
    const maras = await TestLine.open(service, (await mara.get<CallTokenRecord>(token)).token);
    expect(maras.of('welcome')).toHaveLength(1);

    line.send({ type: 'leave' });
    maras.send({ type: 'leave' });
    await expect.poll(() => mara.heardOf('HalvioCallEnded')).toHaveLength(1);
    expect((await invite(ben)).status).toBe(410);
    expect((await mara.send('GET', token)).status).toBe(410);
  });

  it('ends with the loss of the chat, until there is a new one', async () => {
    const channel = await ann.makeChannel(await ann.makeSpace('Tests', ben, mara), {
      memberUserIds: [ben.userId],
    });
    const { id: callId } = await ann.send('POST', `${channel}/call`, VIDEO);
    await enter(ann, `${channel}/call`);
    const invite = ({ userId }: TestPerson) =>
      ann.send('POST', `calls/${callId}/invitees`, { userIds: [userId] });
    await Promise.all([invite(ben), invite(mara)]);
    await ann.send('POST', `${channel}/memberships`, { userIdsToAdd: [mara.userId] });
    for (const person of [ben, mara]) {
      const token = async () => (await person.send('GET', `calls/${callId}/token`)).status;
      const line = await enter(person, `${channel}/call`);
      await ann.send('DELETE', `${channel}/memberships/${person.userId}`);
      await expect.poll(() => line.of('closed')).toMatchObject([{ reason: 'removed' }]);
      expect(await token()).toBe(404);
      await invite(person);
      expect(await token()).toBe(200);
    }
  });

  it('rings no more at whoever loses the chat, and tells them nothing of the call', async () => {
    const channel = await ann.makeChannel(await ann.makeSpace('Tests', ben), { memberUserIds: [ben.userId] });
    const { id: callId } = await ann.send('POST', `${channel}/call`, VIDEO);
    await enter(ann, `${channel}/call`);
    const invite = ({ userId }: TestPerson) =>
      ann.send('POST', `calls/${callId}/invitees`, { userIds: [userId] });
    await invite(ben);
    await ann.send('DELETE', `${channel}/memberships/${ben.userId}`);
    await expect.poll(() => ben.heardOf('HalvioCallStoppedRinging')).toHaveLength(1);
    const known = ben.heardOf('HalvioCallSessionUpdated').length;
    await invite(mara);
    await invite(ben);
    await expect.poll(() => ben.heardOf('HalvioCallRinging')).toHaveLength(2);
    await expect.poll(() => ben.heardOf('HalvioCallSessionUpdated')).toHaveLength(known + 1);
  });

  it('leaves nobody as having missed a call in which they were', async () => {
    const { id: callId } = await ben.send('POST', direct, VIDEO);
    const bens = await enter(ben, `${direct}/`);
    (await enter(ann, `${direct}/`)).send({ type: 'leave' });
    await expect.poll(() => heardSession(ben)).toMatchObject({ ann: 'Left' });
    await ben.send('POST', `calls/${callId}/invitees`, { userIds: [ann.userId] });
    await expect.poll(() => heardSession(ben)).toMatchObject({ ann: 'Ringing' });
    bens.send({ type: 'leave' });
    await expect.poll(() => heardSession(ben)).toMatchObject({ ann: 'Left', isOver: true });
  });
});

describe('somebody from a connected org', () => {
  let kaya: TestPerson;
  let connection: string;
  beforeEach(async () => {
    kaya = await TestPerson.signIn(service, 'kaya@lantern.example', 'Northwind Labs');
    const connections = 'adminapi/v1/orgs/[org]/externalConnections';
    const [{ id } = { id: '' }] = await ann.caller.get<{ id: string }[]>(connections);
    connection = `${connections}/${id}`;
  });

  const joinRoom = async (audience: object) => {
    const { id } = await ann.send('POST', 'callRooms', { ...VIDEO, audience });
    return kaya.caller.send('POST', `api/v1/orgs/[org]/callRooms/${id}/join`);
  };

  it('is out of all calls when the connection ends', async () => {
    const call = `internalchats/${await talk(ann, kaya)}/calls`;
    await ann.send('POST', call, VIDEO);
    const answer = await joinRoom({ audienceType: 'Restricted', userIds: [kaya.userId] });
    const lines = [
      await enter(kaya, `${call}/`),
      await TestLine.open(service, ((await answer.json()) as CallTokenRecord).token),
    ];
    await ann.caller.send('DELETE', connection);
    for (const line of lines) {
      await expect.poll(() => line.of('closed')).toMatchObject([{ reason: 'removed' }]);
    }
  });

  it('talks directly with others for as long as the connection allows it', async () => {
    const call = `internalchats/${await talk(ann, kaya)}/calls`;
    await ann.send('POST', call, VIDEO);
    const lines = [await enter(ann, `${call}/`), await enter(kaya, `${call}/`)];
    await ann.caller.send('PUT', `${connection}/allowDirectMessages`, false);
    for (const line of lines) {
      await expect.poll(() => line.of('closed')).toMatchObject([{ reason: 'ended' }]);
    }
    expect((await ann.send('POST', call, VIDEO)).status).toBe(403);
  });

  it('invites only people to whom they may write', async () => {
    const space = await ann.makeSpace('Tests', ben, kaya);
    const call = `${await ann.makeChannel(space, { memberUserIds: [ben.userId, kaya.userId] })}/call`;
    const { id } = await ann.send('POST', call, VIDEO);
    await enter(kaya, call);
    await ann.caller.send('PUT', `${connection}/allowDirectMessages`, false);
    await kaya.send('POST', `calls/${id}/invitees`, { userIds: [mara.userId, ben.userId] });
    await expect.poll(() => ben.heardOf('HalvioCallRinging')).toHaveLength(1);
    expect(mara.heardOf('HalvioCallRinging')).toEqual([]);
  });

  it('isn’t meant by a call room for the whole org', async () => {
    expect((await joinRoom({ audienceType: 'Org' })).status).toBe(403);
  });
});

it('ends calls to which nobody returns after a restart, and keeps the sessions of the others', async () => {
  await ben.send('POST', direct, VIDEO);
  const bens = await enter(ben, `${direct}/`);
  const anns = await enter(ann, `${direct}/`);
  await expect.poll(() => bens.of('token')).toHaveLength(1);
  const restarted = await startForTest({ copyOf: service });
  const back = await TestLine.open(restarted, bens.of('token')[0]?.token ?? '', bens.sessionId);
  expect(back.sessionId).toBe(bens.sessionId);
  const running = () => restarted.context.db.all('SELECT user_id FROM call_lines');
  await letPass(15, back);
  await expect.poll(() => back.of('left')).toMatchObject([{ sessionId: anns.sessionId }]);
  expect(running()).toEqual([{ user_id: ben.userId }]);
  await restarted.close();
});
