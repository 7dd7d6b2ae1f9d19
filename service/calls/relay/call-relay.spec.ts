import { once } from 'node:events';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import WebSocket from 'ws';

import { LONGEST_CALL_MESSAGE } from '@common/calls/call-relay';
import type { CallTokenRecord } from '@common/protocol/call-records';

import { TestPerson } from '../../chat/testing';
import { ANSWERS } from '../../orgs/pack-drawings';
import { RunningService } from '../../service';
import { PIXEL, PIXEL_URL, startForTest } from '../../testing';
import { TestLine, letPass } from '../testing';
import { readCallRequest } from './call-request';

let service: RunningService;
let ann: TestPerson;
let ben: TestPerson;
let mara: TestPerson;
let space: string;
/** A private channel of Ann and Ben, and its running call. */
let channel: string;

const tokenOf = async (person: TestPerson, path = `${channel}/call`) =>
  (await person.get<CallTokenRecord>(`${path}/token`)).token;
const enter = async (person: TestPerson) => TestLine.open(service, await tokenOf(person));

beforeAll(async () => {
  service = await startForTest({ iceServers: [{ urls: 'stun:stun.example' }] });
  [ann, ben, mara] = await TestPerson.signInAll(service, 'ann', 'ben', 'mara');
  space = await ann.makeSpace('Tests', ben, mara);
});
afterAll(() => service.close());
beforeEach(async () => {
  channel = await ann.makeChannel(space, { memberUserIds: [ben.userId] });
  await ann.send('POST', `${channel}/call`, { callType: 'VideoCall' });
});
afterEach(() => vi.useRealTimers());

describe('a line into a call', () => {
  it('counts as use of the session, however long somebody only talks', async () => {
    const line = await enter(ann);
    const lastUse = () =>
      service.context.db.get<{ at: string }>(
        'SELECT max(active_at) AS at FROM sessions WHERE user_id = ?',
        ann.userId,
      )?.at ?? '';
    await letPass(130, line);
    const recently = new Date(Date.now() - 70_000).toISOString();
    await expect.poll(() => lastUse() > recently).toBe(true);
  });

  it('shows a new photo, though browsers keep the old one', async () => {
    const imageAfterUpload = async () => {
      await ann.caller.send('POST', 'adminapi/v1/orgs/[org]/users/[user]/photo', { imageData: PIXEL_URL });
      return (await enter(ann)).of('welcome')[0]?.peers.find(({ userId }) => userId === ann.userId)?.image;
    };
    const first = await imageAfterUpload();
    expect(first).toContain('/pictures/');
    expect(await imageAfterUpload()).not.toBe(first);
  });

  it('carries signals, tracks, reactions and goodbyes between the sessions of that call only', async () => {
    const anns = await enter(ann);
    const bens = await enter(ben);
    expect(bens.of('welcome')).toMatchObject([
      {
        iceServers: [{ urls: 'stun:stun.example' }],
        peers: [
          { sessionId: anns.sessionId, userId: ann.userId },
          { sessionId: bens.sessionId, userId: ben.userId },
        ],
      },
    ]);
    await expect.poll(() => anns.of('joined')).toMatchObject([{ peer: { userId: ben.userId, tracks: [] } }]);

    const other = await ann.makeChannel(space, { memberUserIds: [mara.userId] });
    await mara.send('POST', `${other}/call`, { callType: 'VideoCall' });
    const maras = await TestLine.open(service, await tokenOf(mara, `${other}/call`));
    const signal = { description: { type: 'offer', sdp: 'v=0' } } as const;
    maras.send({ type: 'signal', to: anns.sessionId, signal });

    bens.send('not JSON');
    bens.send('{"type":"signal","to":7}');
    bens.send({ type: 'signal', to: anns.sessionId, signal });
    bens.send({ type: 'tracks', tracks: ['audio'] });
    const longPicture = Buffer.concat([PIXEL, Buffer.alloc(45_000)]).toString('base64');
    const custom = { reaction_id: '1', image_url: `data:image/png;base64,${longPicture}` };
    bens.send({ type: 'reaction', reaction: { type: 'emoji', emoji_code: ':wave:', custom } });
    bens.send({ type: 'mute', userId: ann.userId });
    bens.send({ type: 'leave' });
    const from = { sessionId: bens.sessionId };
    await expect.poll(() => anns.of('left')).toEqual([{ type: 'left', ...from }]);
    expect(anns.of('signal')).toEqual([{ type: 'signal', from: bens.sessionId, signal }]);
    expect(anns.of('tracks')).toEqual([{ type: 'tracks', tracks: ['audio'], ...from }]);
    expect(anns.of('reaction')).toMatchObject([{ reaction: { emoji_code: ':wave:', custom }, ...from }]);
    expect(anns.of('mute')).toHaveLength(1);
    expect(maras.notices.map(({ type }) => type)).toEqual(['welcome', 'token']);
  });

  it('waits for whoever has lost it, and lets them go after 15 seconds', async () => {
    const anns = await enter(ann);
    const bens = await enter(ben);
    await expect.poll(() => bens.of('token')).toHaveLength(1);
    const token = bens.of('token')[0]?.token ?? '';

    await bens.cut();
    const back = await TestLine.open(service, token, bens.sessionId);
    expect(back.sessionId).toBe(bens.sessionId);
    await expect.poll(() => anns.of('returned')).toEqual([{ type: 'returned', sessionId: bens.sessionId }]);

    const replacing = await TestLine.open(service, token, bens.sessionId);
    expect(replacing.sessionId).toBe(bens.sessionId);
    await expect.poll(() => back.of('closed')).toEqual([{ type: 'closed', reason: 'elsewhere' }]);
    expect(anns.of('left')).toEqual([]);

    await replacing.cut();
    await letPass(10, anns);
    expect(anns.of('left')).toEqual([]);
    await letPass(15, anns);
    await expect.poll(() => anns.of('left')).toHaveLength(1);
    const late = await TestLine.open(service, await tokenOf(ben), bens.sessionId);
    expect(late.notices).toEqual([{ type: 'closed', reason: 'late' }]);
  });

  it('gives way to a new one when the person joins anew instead of coming back', async () => {
    const anns = await enter(ann);
    const [lost, other] = [await enter(ben), await enter(ben)];
    await lost.cut();
    const current = await enter(ben);
    expect(current.of('welcome')[0]?.peers.map(({ sessionId }) => sessionId)).toEqual([
      anns.sessionId,
      other.sessionId,
      current.sessionId,
    ]);
    await expect.poll(() => anns.of('joined')).toHaveLength(3);
    expect(anns.of('left')).toEqual([{ type: 'left', sessionId: lost.sessionId }]);
  });

  it('opens for members of the chat with the token of this call only', async () => {
    expect((await mara.send('GET', `${channel}/call/token`)).status).toBe(404);
    const strange = await TestLine.open(service, ann.caller.token);
    expect(strange.notices).toEqual([]);
    const asSession = await fetch(`${service.url}/api/v1/orgs/${ann.caller.orgId}/user/internalchats`, {
      headers: { Authorization: `Bearer ${await tokenOf(ann)}` },
    });
    expect(asSession.status).toBe(401);
  });

  it.each([
    [
      'is taken out of the chat',
      () => ann.send('DELETE', `${channel}/memberships/${ben.userId}`),
      'not-allowed',
    ],
    ['signs out', () => signOut(ben), 'not-allowed'],
    ['has lost the chat, like everybody', () => ann.send('POST', `${channel}/archive`), 'ended'],
  ])('ends for whoever %s', async (_what, act, reason) => {
    ben = await TestPerson.signIn(service, 'ben@northwind.example');
    const anns = await enter(ann);
    const bens = await enter(ben);
    const token = await tokenOf(ben);
    await act();
    const ending = { type: 'closed', reason: reason === 'ended' ? reason : 'removed' };
    await expect.poll(() => bens.of('closed')).toEqual([ending]);
    await expect.poll(() => [...anns.of('left'), ...anns.of('closed')]).toHaveLength(1);
    expect((await TestLine.open(service, token)).notices).toEqual([{ type: 'closed', reason }]);
  });

  it('hears a goodbye that comes before it is known who says it', async () => {
    const query = new URLSearchParams({ token: await tokenOf(ann) });
    const socket = new WebSocket(`${service.url.replace('http', 'ws')}/api/v1/calls/socket?${query}`);
    await once(socket, 'open');
    socket.send('{"type":"leave"}');
    socket.close();
    await expect.poll(async () => (await ben.send('GET', `${channel}/call`)).status).toBe(404);
  });

  it('breaks at a message that is too long', async () => {
    const line = await enter(ann);
    line.send(' '.repeat(LONGEST_CALL_MESSAGE + 1));
    await expect.poll(() => line.closeCode).toBe(1009);
  });
});

describe('the picture of a reaction', () => {
  const urlOf = (type: string, content: Buffer | string) =>
    `data:image/${type};base64,${Buffer.from(content).toString('base64')}`;
  const shown = (image_url: string) => {
    const custom = { reaction_id: '1', image_url };
    const request = readCallRequest(
      JSON.stringify({ type: 'reaction', reaction: { type: 'emoji', custom } }),
    );
    expect(request).toMatchObject({ reaction: { type: 'emoji', custom: { reaction_id: '1' } } });
    return request?.type === 'reaction' ? request.reaction.custom?.image_url : undefined;
  };
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="18000" height="18000"/>';

  it('reaches the others if it is small or from an emoji pack, and no other does', () => {
    const huge = Buffer.from(PIXEL).fill(0x40, 17, 19);
    expect(shown(PIXEL_URL)).toBe(PIXEL_URL);
    expect(shown(urlOf('png', huge))).toBeUndefined();
    const ofPack = urlOf('svg+xml', ANSWERS['lgtm'] ?? '');
    expect(shown(ofPack)).toBe(ofPack);
    expect(shown(urlOf('svg+xml', drawing))).toBeUndefined();
    expect(shown('https://elsewhere.example/seen.png')).toBeUndefined();
  });

  it('is the one that was checked, though browsers see another in its address', () => {
    const twofold = `data:image/svg+xml,<?${PIXEL.toString('base64', 0, 33)}?>${drawing}`;
    expect(shown(twofold)).toMatch(/^data:image\/png;base64,[\w+/]+=*$/);
  });
});

const signOut = ({ caller }: TestPerson) =>
  caller.send('POST', 'adminapi/v1/stytch/sessions/revoke', { session_token: caller.token });
