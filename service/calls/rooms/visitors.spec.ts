import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import type { CallRoomEntrance, VisitorRequest } from '@common/protocol/call-room-records';

import { TestPerson } from '../../chat/testing';
import { RunningService } from '../../service';
import { startForTest } from '../../testing';
import { TestLine, letPass } from '../testing';
import { TestVisitor } from './testing';

const OPEN_ROOM = { callType: 'VideoCall', audience: { audienceType: 'Org' }, allowVisitors: true };

let service: RunningService;
let ann: TestPerson;
let ben: TestPerson;
let mara: TestPerson;
let roomId: string;

beforeEach(async () => {
  service = await startForTest();
  [ann, ben, mara] = await TestPerson.signInAll(service, 'ann', 'ben', 'mara');
  roomId = (await ann.send('POST', 'callRooms', OPEN_ROOM)).id;
});
afterEach(async () => {
  vi.useRealTimers();
  await service.close();
});

/** Joins the room's call. */
async function enter(person: TestPerson): Promise<TestLine> {
  const answer = await person.caller.send('POST', `api/v1/orgs/[org]/callRooms/${roomId}/join`);
  return TestLine.open(service, ((await answer.json()) as CallRoomEntrance).token);
}

/** A visitor who waits at the room's door. */
async function knocking(name = 'Vera') {
  const { visitor } = await TestVisitor.register(service, roomId, name);
  return { visitor, heard: await visitor.listen(), ...(await visitor.knock()) };
}

const answer = async (person: TestPerson, path: string) =>
  person.caller.send('POST', `api/v1/orgs/[org]/callRooms/${roomId}/${path}`);

describe('a knock', () => {
  it('is heard by those in the call, one of whom lets the visitor in', async () => {
    const annElsewhere = await TestPerson.signIn(service, 'ann@northwind.example', 'Lantern Studio');
    const anns = await enter(ann);
    await enter(ben);
    const { visitor, heard, requestId } = await knocking();
    await expect
      .poll(() => ben.heardOf('CallRoomVisitorRequested'))
      .toMatchObject([{ requestId, displayName: 'Vera', callRoom: { id: roomId, orgId: ann.caller.orgId } }]);
    expect(annElsewhere.heardOf('CallRoomVisitorRequested')).toMatchObject([{ requestId }]);
    expect(annElsewhere.heardOf('CallRoomVisitorRequested')[0]).not.toHaveProperty('displayName');
    expect(mara.heardOf('CallRoomVisitorRequested')).toEqual([]);
    expect(await ann.get<VisitorRequest[]>(`callRooms/${roomId}/visitorRequests`)).toMatchObject([
      { requestId, displayName: 'Vera' },
    ]);
    expect((await answer(mara, `visitorRequests/${requestId}/admit`)).status).toBe(403);
    expect(await visitor.status(requestId)).toMatchObject({ status: 'Pending' });

    expect((await answer(ben, `visitorRequests/${requestId}/admit`)).status).toBe(204);
    const late = await answer(ann, `visitorRequests/${requestId}/decline`);
    expect([late.status, await late.json()]).toMatchObject([409, { code: 'AlreadyAnswered' }]);
    await expect.poll(() => heard).toMatchObject([{ requestId, outcome: 'Admitted' }]);
    expect(JSON.stringify(heard)).not.toContain('token');
    await expect.poll(() => ann.heardOf('CallRoomVisitorRequestResolved')).toMatchObject([{ requestId }]);

    const status = await visitor.status(requestId);
    expect(status).toMatchObject({ status: 'Admitted', streamUserId: visitor.id, callType: 'VideoCall' });
    const line = await TestLine.open(service, status.token ?? '');
    await expect
      .poll(() => anns.of('joined').at(-1)?.peer)
      .toMatchObject({ userId: visitor.id, name: 'Vera', custom: { isVisitor: true } });
    line.send({ type: 'mute', userId: ann.userId });
    line.send({ type: 'ping' });
    await expect.poll(() => line.of('pong')).toHaveLength(1);
    expect(anns.of('mute')).toEqual([]);
  });

  it('ends when nobody answers, when the visitor gives up, and when the room closes', async () => {
    await enter(ann);
    const declined = await knocking('Declined');
    const withdrawn = await knocking('Withdrawn');
    const shutOut = await knocking('Shut out');
    await answer(ann, `visitorRequests/${declined.requestId}/decline`);
    await withdrawn.visitor.ask('DELETE', `visitorRequests/${withdrawn.requestId}`);
    await ann.send('PATCH', `callRooms/${roomId}`, { allowVisitors: false });
    expect(await declined.visitor.status(declined.requestId)).toMatchObject({ status: 'Declined' });
    await expect.poll(() => shutOut.heard).toMatchObject([{ outcome: 'Canceled' }]);
    expect(await ann.get(`callRooms/${roomId}/visitorRequests`)).toEqual([]);

    await ann.send('PATCH', `callRooms/${roomId}`, { allowVisitors: true });
    const unanswered = await knocking('Unanswered');
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 301_000 });
    await expect.poll(() => unanswered.heard).toMatchObject([{ outcome: 'Expired' }]);
  });

  it('needs an open room, somebody inside, a plain name and some patience', async () => {
    const names = ['', '   ', '\u200b', '<b>Vera</b>', '\u202eareV', 'V'.repeat(65)];
    const answers = await Promise.all(names.map((name) => TestVisitor.register(service, roomId, name)));
    expect(answers.map(({ status }) => status)).toEqual(names.map(() => 400));
    expect(await knocking()).toMatchObject({ status: 409, code: 'NoOneInCall' });

    await enter(ann);
    // A whole office can wait at once. Whoever is let in doesn't count either, not even after having left.
    const guests = await Promise.all(Array.from({ length: 12 }, (_, index) => knocking(`Guest ${index}`)));
    expect(guests.map(({ status }) => status)).toEqual(guests.map(() => 200));
    const [welcome, hasty, ...others] = guests;
    await answer(ann, `visitorRequests/${welcome?.requestId}/admit`);
    for (const guest of [welcome, hasty]) {
      await guest?.visitor.ask('DELETE', `visitorRequests/${guest.requestId}`);
    }
    const decline = ({ requestId }: { requestId: string }) =>
      answer(ann, `visitorRequests/${requestId}/decline`);
    await Promise.all(others.slice(0, 8).map(decline));
    const last = await knocking('The last one');
    await decline(last);
    expect([last.status, (await knocking('Somebody else')).status]).toEqual([200, 429]);

    await ann.send('PATCH', `callRooms/${roomId}`, { allowVisitors: false });
    expect(await TestVisitor.register(service, roomId, 'Vera')).toMatchObject({
      status: 409,
      body: { code: 'NotTakingVisitors' },
    });
    await ann.send('DELETE', `callRooms/${roomId}`);
    expect((await TestVisitor.register(service, roomId, 'Vera')).status).toBe(410);
    expect((await TestVisitor.register(service, 'nowhere', 'Vera')).status).toBe(404);
  });

  it('is its visitor’s alone, whose token opens nothing else', async () => {
    await enter(ann);
    const vera = await knocking('Vera');
    const otto = await knocking('Otto');
    const path = `visitorRequests/${vera.requestId}`;
    expect((await otto.visitor.ask('GET', path)).status).toBe(404);
    expect((await otto.visitor.ask('DELETE', path)).status).toBe(404);
    expect((await otto.visitor.ask('GET', path, ann.caller.token)).status).toBe(401);
    const asMember = { headers: { Authorization: `Bearer ${vera.visitor.token}` } };
    const users = `${service.url}/adminapi/v1/orgs/${ann.caller.orgId}/users`;
    expect((await fetch(users, asMember)).status).toBe(401);
    await ann.send('PATCH', `callRooms/${roomId}`, { name: 'Renamed' });
    await answer(ann, `visitorRequests/${otto.requestId}/admit`);
    await expect.poll(() => otto.heard).toHaveLength(1);
    expect(vera.heard).toEqual([]);
  });
});

describe('a visitor in the call', () => {
  const letIn = async () => {
    const { visitor, heard, requestId } = await knocking();
    await answer(ann, `visitorRequests/${requestId}/admit`);
    const { token = '' } = await visitor.status(requestId);
    return { visitor, heard, requestId, token, line: await TestLine.open(service, token) };
  };

  it('is out at once when somebody removes them, and can’t come back', async () => {
    const anns = await enter(ann);
    const { visitor, heard, requestId, token, line } = await letIn();
    expect((await answer(ben, `visitors/${visitor.id}/remove`)).status).toBe(403);
    expect((await answer(ann, `visitors/${visitor.id}/remove`)).status).toBe(204);
    await expect.poll(() => line.of('closed')).toMatchObject([{ reason: 'removed' }]);
    await expect.poll(() => anns.of('left')).toEqual([{ type: 'left', sessionId: line.sessionId }]);
    await expect.poll(() => heard.at(-1)).toMatchObject({ outcome: 'Removed' });
    const status = await visitor.status(requestId);
    expect(status.status).toBe('Removed');
    expect(status.token).toBeUndefined();
    for (const session of ['', line.sessionId]) {
      const again = await TestLine.open(service, token, session);
      expect(again.of('closed')).toMatchObject([{ reason: 'not-allowed' }]);
    }
  });

  it('has one seat, until they leave', async () => {
    const anns = await enter(ann);
    const { token, line } = await letIn();
    const second = await TestLine.open(service, token);
    await expect.poll(() => line.of('closed')).toMatchObject([{ reason: 'elsewhere' }]);
    expect(second.of('welcome')).toHaveLength(1);
    second.send({ type: 'leave' });
    await expect.poll(() => anns.of('left')).toHaveLength(2);
    expect((await TestLine.open(service, token)).of('closed')).toMatchObject([{ reason: 'not-allowed' }]);
  });

  it('waits a little for the last member to come back', async () => {
    const anns = await enter(ann);
    const { line } = await letIn();
    anns.send({ type: 'leave' });
    await expect.poll(() => line.of('left')).toHaveLength(1);
    await letPass(20, line);
    const back = await enter(ann);
    expect(back.of('welcome')[0]?.peers[0]?.sessionId).toBe(line.sessionId);
    await letPass(20, line, back);
    expect(line.of('closed')).toEqual([]);
    back.send({ type: 'leave' });
    await expect.poll(() => line.of('left')).toHaveLength(2);
    await letPass(20, line);
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11_000 });
    await expect.poll(() => line.of('closed')).toMatchObject([{ reason: 'ended' }]);
  });

  it('stays when the room is deleted, and leaves with the last member', async () => {
    const anns = await enter(ann);
    const { line, visitor, requestId } = await letIn();
    await ann.send('DELETE', `callRooms/${roomId}`);
    await letPass(1, anns, line);
    expect(line.of('closed')).toEqual([]);
    anns.send({ type: 'leave' });
    await expect.poll(() => line.of('closed')).toMatchObject([{ reason: 'ended' }]);
    expect(await visitor.status(requestId)).toEqual({ status: 'Ended' });
  });
});
