import { createHook } from 'node:async_hooks';
import { afterAll, afterEach, beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest';

import type { AuthStateResponse, DiscoveryResponse, TrustedLogin } from '@common/protocol/auth-records';
import type { SecurityPolicy } from '@common/protocol/org-records';

import { securityPolicyOf, setSecurityPolicy } from '../../orgs/orgs';
import { RunningService } from '../../service';
import { startForTest } from '../../testing';

const ANN = 'ann@northwind.example';
const NORTHWIND = 'organization-northwind';
const LANTERN = 'organization-lantern';

let service: RunningService;
let password: string;
beforeAll(async () => {
  service = await startForTest();
  password = service.demoAccounts[0]?.password ?? '';
});
afterAll(() => service.close());
afterEach(() => vi.useRealTimers());

function send(method: string, path: string, body?: unknown, headers: Record<string, string> = {}) {
  return fetch(`${service.url}/adminapi/v1/${path}`, {
    method,
    headers: { 'Content-Type': 'application/vnd.halvio+json;v=1.0', ...headers },
    ...(body !== undefined && { body: JSON.stringify(body) }),
  });
}

async function codeFor(email: string): Promise<string> {
  await send('POST', 'stytch/otps/email/discovery/send', { email_address: email });
  return service.context.outbox.list().find(({ to }) => to === email)?.code ?? '';
}

const authenticate = (email: string, code: string, headers?: Record<string, string>) =>
  send('POST', 'stytch/otps/email/discovery/authenticate', { email_address: email, code }, headers);

const signIn = (
  email = ANN,
  organization_id = NORTHWIND,
  text = password,
  headers?: Record<string, string>,
) =>
  send(
    'POST',
    'stytch/passwords/authenticate',
    { email_address: email, password: text, organization_id },
    headers,
  );

const refresh = (token: string | undefined) => send('POST', 'refreshTokens/exchange', token);

const state = async (response: Promise<Response> | Response) =>
  (await (await response).json()) as AuthStateResponse;

describe('a sign-in code', () => {
  it('finds the orgs of its owner, once', async () => {
    const code = await codeFor(ANN);
    const grouped = ` ${code.slice(0, 3)} ${code.slice(3)}`;
    const answer = (await (await authenticate(ANN, grouped)).json()) as DiscoveryResponse;
    expect(answer.discovered_organizations?.map(({ organization }) => organization.organization_id)).toEqual([
      NORTHWIND,
      LANTERN,
    ]);
    expect((await authenticate(ANN, code)).status).toBe(400);
  });

  it('is of no use after ten minutes', async () => {
    const code = await codeFor('mara@northwind.example');
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 10 * 60_000 });
    expect((await authenticate('mara@northwind.example', code)).status).toBe(400);
  });

  it('reaches people without an org too, who find none', async () => {
    const code = await codeFor('new@somewhere.example');
    const answer = (await (await authenticate('new@somewhere.example', code)).json()) as DiscoveryResponse;
    expect(answer.discovered_organizations).toEqual([]);
  });

  it('can not be guessed: five failures lock the account for a while', async () => {
    const email = 'lars@northwind.example';
    const code = await codeFor(email);
    const wrong = code === '000000' ? '000001' : '000000';
    const statuses = [];
    for (let attempt = 0; attempt < 5; attempt++) {
      statuses.push((await authenticate(email, wrong)).status);
    }
    expect(statuses).toEqual([400, 400, 400, 400, 429]);
    expect((await authenticate(email, code)).status).toBe(429);
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 16 * 60_000 });
    expect((await authenticate(email, await codeFor(email))).status).toBe(200);
  });
});

describe('strangers', () => {
  const MARA = 'mara@northwind.example';
  const LARS = 'lars@northwind.example';

  it('lock nobody out of the devices on which they have proved their address', async () => {
    const answer = await authenticate(MARA, await codeFor(MARA));
    const known = { 'X-Trusted-Logins': answer.headers.get('X-Trusted-Logins') ?? '' };
    const code = await codeFor(MARA);
    const wrong = code === '000000' ? '000001' : '000000';
    for (let attempt = 0; attempt < 5; attempt++) {
      await Promise.all([signIn(MARA, NORTHWIND, 'wrong'), authenticate(MARA, wrong)]);
    }
    expect([(await signIn(MARA)).status, (await authenticate(MARA, code)).status]).toEqual([429, 429]);
    expect((await signIn(MARA, NORTHWIND, password, known)).status).toBe(200);
    expect((await authenticate(MARA, code, known)).status).toBe(200);
    const foreign = await authenticate(ANN, await codeFor(ANN));
    const others = { 'X-Trusted-Logins': foreign.headers.get('X-Trusted-Logins') ?? '' };
    expect((await signIn(MARA, NORTHWIND, password, others)).status).toBe(429);
  });

  it('hold up nobody on their own device by trying many passwords', async () => {
    const answer = await authenticate(ANN, await codeFor(ANN));
    const known = { 'X-Trusted-Logins': answer.headers.get('X-Trusted-Logins') ?? '' };
    let tried = 0;
    const flood = Array.from({ length: 30 }, (_, index) =>
      signIn(`somebody-${index}@somewhere.example`).then(() => tried++),
    );
    expect((await signIn(ANN, NORTHWIND, password, known)).status).toBe(200);
    expect(tried).toBeLessThan(15);
    await Promise.all(flood);
  });

  it('can not lock a device again on which the owner has opened the account by the mailed link', async () => {
    const lock = async () => {
      for (let attempt = 0; attempt < 5; attempt++) {
        await signIn(LARS, NORTHWIND, 'wrong');
      }
    };
    await lock();
    const { link = '' } = service.context.outbox.list().find(({ to }) => to === LARS) ?? {};
    const answer = await send('POST', 'stytch/magic_links/authenticate', {
      magic_links_token: new URL(link).searchParams.get('token'),
    });
    await lock();
    const known = { 'X-Trusted-Logins': answer.headers.get('X-Trusted-Logins') ?? '' };
    const statuses = [await signIn(LARS), await signIn(LARS, NORTHWIND, password, known)].map(
      ({ status }) => status,
    );
    expect(statuses).toEqual([429, 200]);
  });

  it('fill no mailbox and make no code worthless, and found only so many organizations', async () => {
    const { outbox } = service.context;
    const email = 'nurse@hospital.example';
    const code = await codeFor(email);
    const spelled = (index: number) =>
      [...email].map((sign, at) => ((index >> at) & 1 ? sign.toUpperCase() : sign)).join('');
    await Promise.all(Array.from({ length: 30 }, (_, index) => codeFor(spelled(index))));
    expect(outbox.list().filter(({ to }) => to.toLowerCase() === email).length).toBeLessThan(10);
    expect((await authenticate(email, code)).status).toBe(200);
    expect((await authenticate(email, await codeFor(email))).status).toBe(200);

    const found = async (index: number) => {
      const body = { ownerEmail: `${index}@new.example`, loginRedirectUrl: service.url };
      return (await send('POST', 'orgs', body)).status;
    };
    const statuses = await Promise.all(Array.from({ length: 30 }, (_, index) => found(index)));
    expect(new Set(statuses)).toEqual(new Set([204, 429]));
  });

  it('send neither endless addresses nor endless bodies', async () => {
    const ask = async (length: number) =>
      (await send('POST', 'stytch/otps/email/discovery/send', { email_address: `a@${'b'.repeat(length)}` }))
        .status;
    expect([await ask(200), await ask(300), await ask(2_000_000)]).toEqual([200, 400, 413]);
  });
});

it('a session that another program takes over gets a login of its own, so that each ends alone', async () => {
  const browser = await state(signIn());
  const takeOver = () =>
    state(send('POST', 'refreshTokens/exchange?isTakenOver=true', browser.refresh_token));
  const [desktop, other] = [await takeOver(), await takeOver()];
  const logOut = ({ session_token }: AuthStateResponse) =>
    send('POST', 'stytch/sessions/revoke', { session_token });
  const areAlive = () =>
    Promise.all([browser, desktop, other].map(async (one) => (await refresh(one.refresh_token)).ok));
  await logOut(other);
  expect(await areAlive()).toEqual([true, true, false]);
  await logOut(browser);
  expect(await areAlive()).toEqual([false, true, false]);
});

describe('a password', () => {
  it('costs as much work for a stranger as for a member, so that the time tells nothing', async () => {
    let hashes = 0;
    const hook = createHook({ init: (_, type) => (hashes += Number(type === 'SCRYPTREQUEST')) }).enable();
    const costOf = async (email: string) => {
      hashes = 0;
      expect((await signIn(email, NORTHWIND, 'wrong')).status).toBe(400);
      return hashes;
    };
    expect([await costOf('priya@northwind.example'), await costOf('stranger@x.example')]).toEqual([1, 1]);
    hook.disable();
  });

  it('opens a session that knows the true primary factor', async () => {
    const answer = await state(signIn());
    expect(answer).toMatchObject({
      member_session: { authentication_factors: [{ sequence_order: 'PRIMARY', type: 'password' }] },
      member: { email_address: ANN, organization_id: NORTHWIND },
      organization: { organization_id: NORTHWIND },
    });
    expect(answer.member?.trusted_metadata.last_used_org_id).toBe(answer.member?.trusted_metadata.org_id);
  });

  it('is refused with 400, and with 429 after five failures, right or not', async () => {
    const email = 'jonah@northwind.example';
    const tries = await Promise.all([...'123456'].map((text) => signIn(email, NORTHWIND, text)));
    expect(tries.map(({ status }) => status).sort()).toEqual([400, 400, 400, 400, 429, 429]);
    expect((await signIn(email)).status).toBe(429);
    expect((await signIn()).status).toBe(200);
  });

  it('is of no use in an org that its owner only visits', async () => {
    expect((await signIn('kaya@lantern.example', NORTHWIND)).status).toBe(400);
  });
});

describe('a session', () => {
  it('is refreshed by old tokens as by new ones, until it is revoked', async () => {
    const first = await state(signIn());
    const second = await state(refresh(first.refresh_token));
    const third = await state(refresh(first.refresh_token));
    expect(new Set([first, second, third].map(({ session_token }) => session_token)).size).toBe(3);

    await send('POST', 'stytch/sessions/revoke', { session_token: second.session_token });
    for (const { refresh_token } of [first, second, third]) {
      expect((await refresh(refresh_token)).status).toBe(401);
    }
  });

  it('runs out when nobody uses it for as long as the org allows', async () => {
    const { refresh_token } = await state(signIn());
    const days = (count: number) =>
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + count * 86_400_000 });
    days(29);
    const { session_token } = await state(refresh(refresh_token));
    await send('GET', 'person/settings', undefined, { Authorization: `Bearer ${session_token}` });
    days(29);
    // Open pages renew their session by themselves, so that isn't use.
    expect((await refresh(refresh_token)).status).toBe(200);
    days(2);
    expect((await refresh(refresh_token)).status).toBe(401);
  });

  it('ends in an open page that nobody uses for longer than the org allows', async () => {
    const { db } = service.context;
    const allow = (minutes: number) =>
      db.run(
        `UPDATE orgs SET security_policy = json_set(security_policy, '$.inactivityRevokeMinutes', ?) WHERE stytch_id = ?`,
        minutes,
        NORTHWIND,
      );
    allow(15);
    const { session_token: token = '' } = await state(signIn());
    const socket = new WebSocket(`${service.url.replace('http', 'ws')}?id_token=${token}`);
    const closed = new Promise<number>((resolve) => (socket.onclose = ({ code }) => resolve(code)));
    await new Promise((resolve) => (socket.onopen = resolve));
    const use = async (headers = {}) =>
      (await send('GET', 'person/settings', undefined, { Authorization: `Bearer ${token}`, ...headers }))
        .status;
    const wait = (minutes: number) =>
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + minutes * 60_000 });
    wait(14);
    expect(await use()).toBe(200);
    wait(14);
    expect(await use()).toBe(200);
    wait(8);
    expect(await use({ 'X-Unattended': 'true' })).toBe(200);
    wait(9);
    socket.send('{"type":"ping"}');
    expect(await closed).toBe(4401);
    expect(await use()).toBe(401);
    const exchange = { session_token: token, organization_id: LANTERN };
    expect((await send('POST', 'stytch/sessions/exchange', exchange)).status).toBe(401);
    allow(43_200);
  });

  it.each<[string, Partial<SecurityPolicy>]>([
    ['the org closes its way in', { allowPassword: false, allowGoogleOauth: true }],
    ['the org asks for a second factor', { mfaRequired: true, mfaMethods: ['Totp'] }],
  ])('hears nothing more once its tokens are not renewed, since %s', async (_cause, changes) => {
    const { session_token, refresh_token, organization } = await state(signIn());
    const orgId = organization?.trusted_metadata.org_id ?? '';
    const policy = securityPolicyOf(service.context, orgId);
    onTestFinished(() => setSecurityPolicy(service.context, orgId, policy));
    const socket = new WebSocket(`${service.url.replace('http', 'ws')}?id_token=${session_token}`);
    await new Promise((resolve) => (socket.onopen = resolve));
    const answer = new Promise<number>((resolve) => {
      socket.onclose = ({ code }) => resolve(code);
      socket.onmessage = ({ data }) => String(data).includes('pong') && resolve(0);
    });
    setSecurityPolicy(service.context, orgId, { ...policy, ...changes });
    await refresh(refresh_token);
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * 3_600_000 });
    socket.send('no ping, such as another program sends');
    expect(await answer).toBe(4401);
  });

  it('is not opened by a token of another kind', async () => {
    const { session_token } = await state(signIn());
    expect((await refresh(session_token)).status).toBe(401);
  });

  it('goes on in another org, by either id, while the old one stays good until a log-out', async () => {
    const northwind = await state(signIn());
    const exchange = (organization_id: string | undefined, session_token = northwind.session_token) =>
      send('POST', 'stytch/sessions/exchange', { session_token, organization_id });

    const lantern = await state(exchange(LANTERN));
    expect(lantern.organization?.organization_id).toBe(LANTERN);
    const back = await state(
      exchange(northwind.organization?.trusted_metadata.org_id, lantern.session_token),
    );
    expect(back.organization?.organization_id).toBe(NORTHWIND);
    expect((await refresh(northwind.refresh_token)).status).toBe(200);
    expect((await exchange('organization-of-others')).status).toBe(403);

    const elsewhere = await state(signIn());
    await send('POST', 'stytch/sessions/revoke', { session_token: back.session_token });
    const tokens = [northwind, lantern, back, elsewhere].map(({ refresh_token }) => refresh_token);
    const statuses = await Promise.all(tokens.map(async (token) => (await refresh(token)).status));
    expect(statuses).toEqual([401, 401, 401, 200]);
  });

  it('visits a connected org, and the next sign-in knows that it was there', async () => {
    const home = await state(signIn('kaya@lantern.example', LANTERN));
    const visit = await state(
      send('POST', 'stytch/sessions/exchange', {
        session_token: home.session_token,
        organization_id: NORTHWIND,
      }),
    );
    expect(visit.organization?.organization_id).toBe(LANTERN);
    expect(visit.halvio_connected_user_id).not.toBe(visit.member?.trusted_metadata.user_id);

    const next = await state(signIn('kaya@lantern.example', LANTERN));
    expect(next.halvio_connected_org_id).toBeUndefined();
    expect(next.member?.trusted_metadata.last_used_org_id).toBe(visit.halvio_connected_org_id);
  });

  it('gets no tokens for an org that takes no passwords', async () => {
    const { session_token } = await state(signIn());
    const { db } = service.context;
    const allow = (value: number) =>
      db.run(
        `UPDATE orgs SET security_policy = json_set(security_policy, '$.allowPassword', json(?)) WHERE stytch_id = ?`,
        value ? 'true' : 'false',
        LANTERN,
      );
    allow(0);
    const answer = await state(
      send('POST', 'stytch/sessions/exchange', { session_token, organization_id: LANTERN }),
    );
    allow(1);
    expect(answer.session_token).toBeUndefined();
    expect(answer.organization?.organization_id).toBe(LANTERN);
  });
});

describe('the accounts of a device', () => {
  const list = async (headers: Record<string, string>) =>
    ((await (await send('GET', 'trustedlogins', undefined, headers)).json()) as TrustedLogin[]).map(
      ({ organization }) => organization.stytchOrgId,
    );
  const deviceOf = (response: Response) => ({
    'X-Trusted-Logins': response.headers.get('X-Trusted-Logins') ?? '',
  });

  it('are those that were signed in to, until somebody takes one off', async () => {
    const email = 'noor@northwind.example';
    const device = deviceOf(await authenticate(email, await codeFor(email)));
    expect(await list(device)).toEqual([]);
    await signIn(email);
    expect(await list(device)).toEqual([NORTHWIND]);
    expect(await list({})).toEqual([]);

    const removal = await send('DELETE', `trustedlogins/${email}/${NORTHWIND}`, undefined, device);
    expect(await removal.json()).toEqual([]);
    const cleared = deviceOf(removal);
    await signIn(email);
    expect(await list(cleared)).toEqual([]);

    const again = deviceOf(await authenticate(email, await codeFor(email), cleared));
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 1000 });
    await signIn(email);
    expect(await list(again)).toEqual([NORTHWIND]);
  });
});
