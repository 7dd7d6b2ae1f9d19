import { randomUUID } from 'node:crypto';
import {
  cpSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import WebSocket from 'ws';

import { Database } from './core/database';
import { hashOf } from './core/secrets';
import { migrations } from './migrations';
import { Audience } from './realtime/event-hub';
import { RunningService, startService } from './service';
import { adviceFor } from './start-advice';
import { signInForTest, startForTest } from './testing';

let service: RunningService;
beforeAll(async () => (service = await startForTest()));
afterAll(() => service.close());

describe('the site', () => {
  it.each([
    ['//', '/'],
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

  it('lets browsers keep for good only what has its version in its name', async () => {
    const site = mkdtempSync(join(tmpdir(), 'halvio-site-'));
    const files = ['main-LDYU644G.js', 'favicon.ico', 'embed.js', 'index.html'];
    files.forEach((file) => writeFileSync(join(site, file), file));
    const { url, close } = await startForTest({ site });
    const caching = files.map(async (file) => (await fetch(`${url}/${file}`)).headers.get('cache-control'));
    expect(await Promise.all(caching)).toEqual([
      'public, max-age=31536000, immutable',
      'public, max-age=86400',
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

it('offers only sign-ins that work, also after a password was changed or its file was lost', async () => {
  const data = mkdtempSync(join(tmpdir(), 'halvio-service-'));
  const first = await startService({ port: 0, data });
  const [ann, ben] = first.demoAccounts.map(({ email }) => ({ email }));
  first.context.db.run(
    `UPDATE users SET password_hash = NULL WHERE person_id = (SELECT id FROM persons WHERE email = ?)`,
    ann?.email ?? '',
  );
  await first.close();
  const second = await startService({ port: 0, data });
  expect(second.demoAccounts).toEqual([ann, first.demoAccounts[1]]);
  await second.close();
  rmSync(join(data, 'demo-password.txt'));
  const third = await startService({ port: 0, data });
  expect(third.demoAccounts).toEqual([ann, ben]);
  await third.close();
  expect(readdirSync(data)).not.toContain('demo-password.txt');
  rmSync(data, { recursive: true });
});

it('goes on for those who read while nothing can be written', async () => {
  const { url, context, close } = await startForTest();
  const error = vi.spyOn(console, 'error').mockReturnValue();
  const ann = await signInForTest({ url, context } as RunningService, 'ann@northwind.example');
  context.db.run('UPDATE sessions SET active_at = ?', new Date(Date.now() - 180_000).toISOString());
  const full = `BEGIN SELECT RAISE(FAIL, 'database or disk is full'); END`;
  context.db.run(`CREATE TEMP TRIGGER no_notes BEFORE UPDATE ON sessions ${full}`);
  context.db.run(`CREATE TEMP TRIGGER no_spaces BEFORE INSERT ON spaces ${full}`);
  const socket = await ann.listen();
  const spaces = () => ann.get('api/v1/orgs/[org]/spaces');
  expect(await spaces()).not.toHaveLength(0);
  // The session was in use all the time, so it hasn't run out, though the last note of that is old by now.
  context.db.run(
    `UPDATE orgs SET security_policy = json_set(security_policy, '$.inactivityRevokeMinutes', 1)`,
  );
  expect(await spaces()).not.toHaveLength(0);
  expect((await ann.send('POST', 'api/v1/orgs/[org]/spaces', { name: 'Too late' })).status).toBe(500);
  expect(String(error.mock.lastCall)).toContain('disk is full');
  context.db.run('DROP TRIGGER no_spaces');
  expect((await ann.send('POST', 'api/v1/orgs/[org]/spaces', { name: 'In time' })).status).toBe(204);
  socket.close();
  error.mockRestore();
  await close();
});

describe('a start that fails', () => {
  const folder = mkdtempSync(join(tmpdir(), 'halvio-start-'));
  const data = join(folder, 'data');
  const damaged = join(folder, 'damaged');
  const file = join(folder, 'file');
  mkdirSync(damaged);
  writeFileSync(join(damaged, 'halvio.sqlite'), 'no data'.repeat(1000));
  writeFileSync(file, '');
  let running: RunningService;
  beforeAll(async () => {
    // What a first start leaves that breaks off is no reason to fail.
    const unfinished = new Database(data);
    unfinished.migrate(migrations);
    unfinished.close();
    running = await startService({ port: 0, data });
  });
  afterAll(async () => {
    await running.close();
    rmSync(folder, { recursive: true });
  });

  it.each([
    ['a second service', data, `Another Halvio uses the folder ${data}`],
    ['damaged data', damaged, `The data in ${damaged} is damaged`],
    ['a file instead of a folder', file, `${file} is no folder`],
  ])('says what helps with %s', async (_name, data, advice) => {
    const failure = await startService({ port: 0, data }).catch((error: unknown) => error);
    expect(adviceFor(failure, 0, data)).toContain(advice);
  });

  it('leaves a folder as it is in which a file is missing, and makes a new key only in place of an empty one', async () => {
    const whole = join(folder, 'whole');
    const killed = join(folder, 'killed');
    const service = await startService({ port: 0, data: whole });
    cpSync(whole, killed, { recursive: true });
    await service.close();
    const files = (data: string) =>
      readdirSync(data).map((name) => [name, hashOf(readFileSync(join(data, name), 'latin1'))]);
    for (const [index, source] of [whole, killed].entries()) {
      for (const [file, lose] of [
        ['secret-key', rmSync],
        ['halvio.sqlite', truncateSync],
        ['halvio.sqlite', rmSync],
      ] as const) {
        const data = join(folder, `${index}-${file}-${lose.name}`);
        cpSync(source, data, { recursive: true });
        lose(join(data, file));
        const before = files(data);
        const failure = await startService({ port: 0, data }).catch((error: unknown) => error);
        expect(adviceFor(failure, 0, data)).toContain(`The file ${file} is missing in ${data}: put it back`);
        expect(files(data)).toEqual(before);
      }
    }
    truncateSync(join(killed, 'secret-key'));
    const { url, context, close } = await startService({ port: 0, data: killed });
    expect(readFileSync(join(killed, 'secret-key'), 'utf8')).toHaveLength(44);
    // Only what was encrypted is lost with the old key, not the ways in.
    const { id = '' } = context.db.get<{ id: string }>('SELECT id FROM identity_providers') ?? {};
    const query = new URLSearchParams({ connection_id: id, login_redirect_url: `${url}/sso-authenticate` });
    expect((await fetch(`${url}/v1/public/sso/start?${query}`)).status).toBe(200);
    await close();
  });

  it('says what helps with a taken port and a folder that is only for reading', async () => {
    const port = Number(new URL(running.url).port);
    const failure = await startForTest({ port }).catch((error: unknown) => error);
    expect(adviceFor(failure, port, data)).toMatch(`Port ${port} is taken`);
    expect(adviceFor({ code: 'EROFS' }, port, data)).toMatch(`may not write to the folder ${data}`);
    expect(adviceFor(new TypeError('a fault of the program'), port, data)).toBeUndefined();
  });
});

it('reads nothing of strangers, and of others one long text but no million of values', async () => {
  const { token } = await signInForTest(service, 'ann@northwind.example');
  const send = async (body: string, Authorization = '') => {
    const headers = { 'Content-Type': 'application/json', Authorization };
    return (await fetch(`${service.url}/api/v1/todogroups`, { method: 'POST', headers, body })).status;
  };
  expect(await send('no JSON')).toBe(401);
  expect(await send(`{"text":"A","picture":"${'a'.repeat(2_000_000)}"}`, `Bearer ${token}`)).toBe(204);
  expect(await send('['.repeat(2_000_000), `Bearer ${token}`)).toBe(413);
});

describe('the socket', () => {
  it('ends when its client has been silent for 90 s or takes nothing any more', async () => {
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
    const ann = await signInForTest(service, 'ann@northwind.example');
    const isConnected = () => service.context.events.onlineUserIds(ann.orgId).has(ann.userId);
    await ann.listen();
    vi.advanceTimersByTime(89_000);
    expect(isConnected()).toBe(true);
    vi.advanceTimersByTime(1000);
    await vi.waitUntil(() => !isConnected());
    vi.useRealTimers();

    await ann.listen();
    for (let times = 0; times < 30; times++) {
      service.context.events.publish({}, { type: 'UserGroupDeleted', groupId: 'x'.repeat(1024 * 1024) });
    }
    await vi.waitUntil(() => !isConnected());
  });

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
