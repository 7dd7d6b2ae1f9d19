import Janode from 'janode';
import VideoRoom, { VideoRoomHandle } from 'janode/plugins/videoroom';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';

import type { CallTokenRecord } from '@common/protocol/call-records';

import { TestPerson } from '../../chat/testing';
import { RunningService } from '../../service';
import { startForTest } from '../../testing';
import { TestLine, letPass } from '../testing';
import { MediaServerOptions } from './media-server';
import { TestJanus, hasJanus } from './testing';

/** What a browser with nothing but a microphone offers. */
const OFFER = `v=0
o=- 1 1 IN IP4 127.0.0.1
s=-
t=0 0
a=group:BUNDLE 0
m=audio 9 UDP/TLS/RTP/SAVPF 111
c=IN IP4 0.0.0.0
a=rtcp-mux
a=ice-ufrag:abcd
a=ice-pwd:0123456789abcdef01234567
a=fingerprint:sha-256 ${Array(32).fill('AB').join(':')}
a=setup:actpass
a=mid:0
a=sendonly
a=rtpmap:111 opus/48000/2
`.replaceAll('\n', '\r\n');

let service: RunningService;
let ann: TestPerson;
let ben: TestPerson;
let channel: string;

async function start(mediaServer?: MediaServerOptions): Promise<void> {
  service = await startForTest({ mediaServer });
  ann = await TestPerson.signIn(service, 'ann@northwind.example');
  ben = await TestPerson.signIn(service, 'ben@northwind.example');
  const { id: space } = await ann.send('POST', 'spaces', { name: 'Tests' });
  await ann.send('POST', `spaces/${space}/memberships`, { userIdsToAdd: [ben.userId] });
  channel = await ann.makeChannel(space, { memberUserIds: [ben.userId] });
  await ann.send('POST', `${channel}/call`, { callType: 'VideoCall' });
}

async function enter(person: TestPerson): Promise<TestLine> {
  const { token } = await person.get<CallTokenRecord>(`${channel}/call/token`);
  return TestLine.open(service, token);
}

function offer(line: TestLine, round = 1): void {
  line.send({ type: 'server-round', round });
  line.send({
    type: 'server-signal',
    round,
    connection: 'sending',
    signal: { description: { type: 'offer', sdp: OFFER } },
  });
}
const pathsOf = (line: TestLine) => line.of('path').map(({ path }) => path?.over);

afterEach(async () => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  await service.close();
});

describe('a media server that can not be used', () => {
  it('leaves calls between the browsers, and says so in one line', async () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    await start({ address: 'ws://127.0.0.1:1', secret: 'hidden' });
    const line = await enter(ann);
    expect(line.of('welcome')[0]?.path).toMatchObject({ over: 'browsers' });
    expect(warn.mock.calls).toEqual([[expect.stringMatching(/^No media server at ws:.*ECONNREFUSED.*\.$/)]]);
  });
});

describe.skipIf(!hasJanus)('with Janus, which has to be installed', () => {
  let janus: TestJanus;

  /** How many people are in each room on it, the service itself included. */
  async function rooms(): Promise<number[]> {
    const { address: url, secret: apisecret } = janus.options;
    const connection = await Janode.connect({
      address: { url, apisecret },
      max_retries: 0,
      retry_time_secs: 0,
      ws_options: { handshakeTimeout: 1000 },
    });
    const handle = await (await connection.create(10)).attach<VideoRoomHandle>(VideoRoom);
    const { list } = await handle.list();
    await connection.close();
    return list.map(({ num_participants }) => num_participants);
  }

  beforeEach(async () => {
    janus = await TestJanus.start();
    // After the service has let go of it.
    return () => janus.remove();
  });

  it('a call has a room there until it ends, and whoever is removed loses their place in it at once', async () => {
    await start(janus.options);
    const [anns, bens] = [await enter(ann), await enter(ben)];
    const [path] = anns.of('welcome').map((welcome) => welcome.path);
    expect(path?.over).toBe('server');
    expect(bens.of('welcome')[0]?.path).toEqual(path);
    offer(anns);
    offer(bens);
    await expect.poll(() => bens.of('server-signal')).toMatchObject([{ description: { type: 'answer' } }]);
    await expect.poll(rooms).toEqual([3]);

    await ann.send('DELETE', `${channel}/memberships/${ben.userId}`);
    await expect.poll(rooms).toEqual([2]);
    offer(bens, 2);
    anns.send({ type: 'leave' });
    await expect.poll(rooms).toEqual([]);
  });

  it('clears away the rooms of a service that was killed', async () => {
    await start(janus.options);
    offer(await enter(ann));
    await expect.poll(rooms).toEqual([2]);
    await service.close();
    expect(await rooms()).toHaveLength(1);
    await start(janus.options);
    expect(await rooms()).toEqual([]);
  });

  it('calls wait for it when it goes away, and go on between the browsers after 30 seconds', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    vi.spyOn(console, 'log').mockReturnValue();
    await start(janus.options);
    const anns = await enter(ann);
    await janus.kill();
    await expect.poll(() => pathsOf(anns)).toEqual([undefined]);
    await janus.run();
    await expect.poll(() => pathsOf(anns)).toEqual([undefined, 'server']);
    expect(anns.of('path')[1]?.path?.id).not.toBe(anns.of('welcome')[0]?.path?.id);

    await janus.kill();
    await expect.poll(() => pathsOf(anns)).toHaveLength(3);
    await letPass(20, anns);
    const bens = await enter(ben);
    expect(bens.of('welcome')[0]).not.toHaveProperty('path');
    await letPass(10, anns, bens);
    await expect.poll(() => pathsOf(bens)).toEqual(['browsers']);
    await janus.run();
    expect((await enter(ben)).of('welcome')[0]?.path).toMatchObject({ over: 'browsers' });
  });

  it('a wrong secret is told, and calls go between the browsers', async () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    await start({ ...janus.options, secret: 'wrong' });
    expect((await enter(ann)).of('welcome')[0]?.path).toMatchObject({ over: 'browsers' });
    expect(warn.mock.calls[0]).toEqual([expect.stringContaining('it refuses HALVIO_MEDIA_SECRET')]);
  });
});
