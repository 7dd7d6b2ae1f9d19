import { randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import WebSocket from 'ws';

import { Audience } from './realtime/event-hub';
import { RunningService, startService } from './service';
import { signInForTest, startForTest } from './testing';

let service: RunningService;
beforeAll(async () => (service = await startForTest()));
afterAll(() => service.close());

describe('the site', () => {
  it.each([
    ['/call/abc', '/'],
    ['/s/call/abc', '/s/'],
    ['/s', '/s/'],
  ])('%s answers the index page with the base %s', async (path, base) => {
    const response = await fetch(service.url + path);
    const html = await response.text();
    // Without a built client the page is only a hint, which has no base address.
    if (html.includes('app-root')) {
      expect(html).toContain(`href="${base}"`);
    }
    expect(response.headers.get('x-frame-options')).toBe('sameorigin');
  });

  it.each(['/outbox', '/embed', '/embed/channels', '/s/embed/full', '/%65mbed/x', '/docs'])(
    'lets no other site frame %s',
    async (path) => {
      const { headers } = await fetch(service.url + path);
      expect(headers.get('x-frame-options')).toBe('sameorigin');
      expect(headers.get('content-security-policy')).not.toContain('frame-ancestors');
    },
  );

  it('tells its version beside the index page, wherever that is', async () => {
    const [atRoot, below] = await Promise.all(
      ['/version.txt', '/s/version.txt'].map(async (path) => (await fetch(service.url + path)).text()),
    );
    expect(atRoot).toMatch(/^\w{8}$/);
    expect(below).toBe(atRoot);
  });

  it('lets browsers keep for good what has its version in its name, and nothing else', async () => {
    const site = mkdtempSync(join(tmpdir(), 'halvio-site-'));
    const files = ['main-LDYU644G.js', 'favicon.ico', 'index.html'];
    files.forEach((file) => writeFileSync(join(site, file), file));
    const { url, close } = await startForTest({ site });
    const caching = files.map(async (file) => (await fetch(`${url}/${file}`)).headers.get('cache-control'));
    expect(await Promise.all(caching)).toEqual([
      'public, max-age=31536000, immutable',
      'public, max-age=0',
      'no-cache, no-store, must-revalidate',
    ]);
    await close();
    rmSync(site, { recursive: true });
  });

  it('never leaves its folder', async () => {
    const text = await (await fetch(`${service.url}/..%2f..%2f..%2fpackage.json`)).text();
    expect(text).not.toContain('"dependencies"');
  });
});

it.each([
  ['/api/deployment', '*'],
  ['/api/v1/no/such/thing', '*'],
  ['/sdk/evalx/client/contexts/one', '*'],
  ['/s/assets/sounds/new-message.wav', '*'],
  ['/outbox', null],
  ['/outbox.json', null],
  ['/%6Futbox.json', null],
  ['/outbo%78', null],
  ['/%2e/outbox.json', null],
  ['/api/%2e%2e/outbox.json', null],
  ['/', null],
])('lets pages of other sites read %s: %s', async (path, allowed) => {
  const answers = ['GET', 'OPTIONS'].map((method) => fetch(service.url + path, { method }));
  for (const { headers } of await Promise.all(answers)) {
    expect(headers.get('access-control-allow-origin')).toBe(allowed);
  }
});

it('goes on after a restart where it stopped, for those who are signed in, too', async () => {
  const data = mkdtempSync(join(tmpdir(), 'halvio-service-'));
  const first = await startService({ port: 0, data });
  const { token, orgId, send } = await signInForTest(first, 'ann@northwind.example');
  const read = async ({ url }: RunningService) => {
    const paths = ['spaces', 'user/internalchats', 'user/internalchats/readinformations', 'halvioRequests'];
    const answers = paths.map(async (path) => {
      const headers = { Authorization: `Bearer ${token}` };
      return (await fetch(`${url}/api/v1/orgs/${orgId}/${path}`, { headers })).text();
    });
    return (await Promise.all(answers)).map((text) => text.replaceAll(url, ''));
  };
  await send('POST', 'api/v1/orgs/[org]/spaces', { name: 'Made before' });
  const before = await read(first);
  await first.close();
  const second = await startService({ port: 0, data });
  const after = await read(second);
  await second.close();
  rmSync(data, { recursive: true });
  expect(before[0]).toContain('Made before');
  expect(after).toEqual(before);
});

describe('the socket', () => {
  it('brings events to their audience only', async () => {
    const { events } = service.context;
    const ann = await signInForTest(service, 'ann@northwind.example');
    const socket = await ann.listen();
    const tell = (audience: Audience, groupId: string) =>
      events.publish(audience, { type: 'UserGroupDeleted', groupId });
    tell({ orgId: randomUUID() }, 'of another org');
    tell({ orgId: ann.orgId, userIds: [randomUUID()] }, 'for somebody else');
    tell({ orgId: ann.orgId, userIds: [ann.userId] }, 'for Ann');
    await expect.poll(() => socket.events.at(-1)).toMatchObject({ groupId: 'for Ann' });
    socket.close();
    expect(socket.events.filter(({ type }) => type === 'UserGroupDeleted')).toHaveLength(1);
  });

  it('closes at once without a session', async () => {
    const socket = new WebSocket(`${service.url.replace('http', 'ws')}?id_token=forged`);
    const code = await new Promise((resolve) => socket.on('close', resolve));
    expect(code).toBe(4401);
  });
});
