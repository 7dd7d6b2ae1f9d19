import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import WebSocket from 'ws';

import { RunningService, startService } from './service';
import { signInForTest } from './testing';

let service: RunningService;
beforeAll(async () => (service = await startService({ port: 0, data: 'memory' })));
afterAll(() => service.close());

describe('the site', () => {
  it.each([
    ['/call/abc', '/'],
    ['/s/call/abc', '/s/'],
    ['/s', '/s/'],
  ])('%s answers the index page with the base %s', async (path, base) => {
    const response = await fetch(service.url + path);
    const html = await response.text();
    // Without a built client there is only a hint, which has no base.
    if (html.includes('app-root')) {
      expect(html).toContain(`href="${base}"`);
    }
    expect(response.headers.get('x-frame-options')).toBe('sameorigin');
  });

  it('lets any site frame the embedded client only', async () => {
    const { headers } = await fetch(`${service.url}/embed/x`);
    expect(headers.get('x-frame-options')).toBeNull();
    expect(headers.get('content-security-policy')).toContain('frame-ancestors *');
  });

  it('never leaves its folder', async () => {
    const text = await (await fetch(`${service.url}/..%2f..%2f..%2fpackage.json`)).text();
    expect(text).not.toContain('"dependencies"');
  });
});

describe('the socket', () => {
  it('answers pings and brings events to its audience only', async () => {
    const { events } = service.context;
    const { token, userId, orgId } = await signInForTest(service, 'ann@northwind.example');
    const socket = new WebSocket(`${service.url.replace('http', 'ws')}?id_token=${token}`);
    const frames: string[] = [];
    const received = (count: number) =>
      new Promise<void>((resolve) =>
        socket.on('message', (data) => {
          frames.push(JSON.parse(String(data)).type);
          if (frames.length === count) {
            resolve();
          }
        }),
      );
    const both = received(2);
    await new Promise((resolve) => socket.on('open', resolve));
    socket.send('{"type":"ping"}');
    await expect.poll(() => frames).toEqual(['pong']);
    events.publish({ orgId: randomUUID() }, { type: 'ForAnotherOrg' });
    events.publish({ orgId, userIds: [userId] }, { type: 'ForThisUser' });
    await both;
    socket.close();
    expect(frames).toEqual(['pong', 'ForThisUser']);
  });

  it('closes at once without a session', async () => {
    const socket = new WebSocket(`${service.url.replace('http', 'ws')}?id_token=forged`);
    const code = await new Promise((resolve) => socket.on('close', resolve));
    expect(code).toBe(4401);
  });
});
