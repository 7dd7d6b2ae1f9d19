import { TOTP } from 'otpauth';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import WebSocket from 'ws';

import type { AuthStateResponse, MfaMethod, TotpRegistration } from '@common/protocol/auth-records';

import { RunningService } from '../../service';
import { startForTest } from '../../testing';

const NORTHWIND = 'organization-northwind';
const LANTERN = 'organization-lantern';
const PHONE = '+41441234567';

let service: RunningService;
beforeEach(async () => {
  service = await startForTest();
  return () => service.close();
});

function policy(organization: string, mfaRequired: boolean, ...mfaMethods: readonly MfaMethod[]) {
  service.context.db.run(
    'UPDATE orgs SET security_policy = json_patch(security_policy, ?) WHERE stytch_id = ?',
    JSON.stringify({ mfaRequired, mfaMethods }),
    organization,
  );
}

const send = (token: string | undefined, method: string, path: string, body?: unknown) =>
  fetch(`${service.url}/${path}`, {
    method,
    headers: { 'Content-Type': 'application/vnd.halvio+json;v=1.0', Authorization: `Bearer ${token}` },
    ...(body !== undefined && { body: JSON.stringify(body) }),
  });

async function stateOf(response: Promise<Response>): Promise<AuthStateResponse> {
  const answer = await response;
  expect(answer.status).toBe(200);
  return (await answer.json()) as AuthStateResponse;
}

const signIn = (organization_id = NORTHWIND, email_address = 'ann@northwind.example') =>
  stateOf(
    send(undefined, 'POST', 'adminapi/v1/stytch/passwords/authenticate', {
      email_address,
      organization_id,
      password: service.demoAccounts[0]?.password,
    }),
  );

const mayReadChats = async ({ session_token, member }: AuthStateResponse) =>
  (await send(session_token, 'GET', `adminapi/v1/orgs/${member?.trusted_metadata.org_id}/users`)).status;

const sendCode = ({ session_token }: AuthStateResponse, mfa_phone_number = PHONE) =>
  send(session_token, 'POST', 'adminapi/v1/stytch/otps/sms/send', { mfa_phone_number });
const enterCode = ({ session_token }: AuthStateResponse, code = service.context.outbox.list()[0]?.code) =>
  send(session_token, 'POST', 'adminapi/v1/stytch/otps/sms/authenticate', { code });

async function givePhone(session: AuthStateResponse): Promise<AuthStateResponse> {
  expect((await sendCode(session)).status).toBe(200);
  return stateOf(enterCode(session));
}

const newSecret = async ({ session_token }: AuthStateResponse) =>
  (await (await send(session_token, 'POST', 'adminapi/v1/stytch/totp')).json()) as TotpRegistration;
const enterAppCode = ({ session_token }: AuthStateResponse, secret: string) =>
  send(session_token, 'POST', 'adminapi/v1/stytch/totp/authenticate', {
    code: new TOTP({ secret }).generate(),
  });

describe('a session without its second factor', () => {
  it.each([
    ['GET', 'adminapi/v1/orgs/[org]/users'],
    ['GET', 'adminapi/v1/orgs/[org]/users/[user]/security'],
    ['PUT', 'adminapi/v1/orgs/[org]/securityPolicy'],
    ['GET', 'api/v1/orgs/[org]/internalchats'],
    ['GET', 'adminapi/v1/fido2/credentials'],
    ['DELETE', 'adminapi/v1/stytch/organizations/o/members/m/totp'],
    ['POST', 'adminapi/v1/stytch/sessions/exchange'],
  ])('gets 403 for %s %s', async (method, path) => {
    policy(NORTHWIND, true, 'SmsOtp');
    const { session_token, member } = await signIn();
    const { org_id = '', user_id = '' } = member?.trusted_metadata ?? {};
    const body = method === 'GET' ? undefined : { session_token, organization_id: LANTERN };
    const real = path.replace('[org]', org_id).replace('[user]', user_id);
    expect((await send(session_token, method, real, body)).status).toBe(403);
  });

  it('opens no live connection', async () => {
    policy(NORTHWIND, true, 'SmsOtp');
    const { session_token } = await signIn();
    const socket = new WebSocket(`${service.url.replace('http', 'ws')}?id_token=${session_token}`);
    expect(await new Promise((resolve) => socket.on('close', resolve))).toBe(4401);
  });

  it('can be refreshed, which changes nothing, and ended', async () => {
    policy(NORTHWIND, true, 'SmsOtp');
    const { refresh_token } = await signIn();
    const refreshed = await stateOf(
      send(undefined, 'POST', 'adminapi/v1/refreshTokens/exchange', refresh_token),
    );
    expect(await mayReadChats(refreshed)).toBe(403);
    const { session_token } = refreshed;
    await stateOf(send(undefined, 'POST', 'adminapi/v1/stytch/sessions/revoke', { session_token }));
    expect(await mayReadChats(refreshed)).toBe(401);
  });

  it('is complete after the first factor was set up, also with its old token', async () => {
    policy(NORTHWIND, true, 'SmsOtp');
    const half = await signIn();
    const whole = await givePhone(half);
    expect(whole.member_session).toMatchObject({
      custom_claims: { halvio_mfa_methods_used: 'SmsOtp' },
      authentication_factors: [{ sequence_order: 'PRIMARY' }, { sequence_order: 'SECONDARY' }],
    });
    expect([await mayReadChats(whole), await mayReadChats(half)]).toEqual([200, 200]);
  });
});

describe('whoever has a second factor', () => {
  beforeEach(async () => {
    policy(NORTHWIND, false, 'SmsOtp', 'Totp', 'Passkey');
    await givePhone(await signIn());
  });

  it('has to give it, and can set up no other one before', async () => {
    const thief = await signIn();
    expect(thief.halvio_mfa_required?.member_mfa_options?.mfa_phone_number).toBe(PHONE);
    const attempts = [
      mayReadChats(thief),
      sendCode(thief, '+41447654321').then(({ status }) => status),
      send(thief.session_token, 'POST', 'adminapi/v1/stytch/totp').then(({ status }) => status),
      send(thief.session_token, 'POST', 'adminapi/v1/fido2/register', { nickName: 'Key' }).then(
        ({ status }) => status,
      ),
    ];
    expect(await Promise.all(attempts)).toEqual([403, 403, 403, 403]);
    expect(await mayReadChats(await givePhone(thief))).toBe(200);
  });

  it('is not replaced by a secret that was offered before the factor was there', async () => {
    policy(LANTERN, true, 'SmsOtp', 'Totp');
    const [thief, owner] = [await signIn(LANTERN), await signIn(LANTERN)];
    const { secret } = await newSecret(thief);
    await givePhone(owner);
    expect((await enterAppCode(thief, secret)).status).toBe(403);
    expect(await mayReadChats(thief)).toBe(403);
  });

  it('must give the one of the org to which they switch, even if another org asked for one', async () => {
    policy(LANTERN, false, 'Totp');
    const inLantern = await signIn(LANTERN);
    const { secret } = await newSecret(inLantern);
    const whole = await stateOf(enterAppCode(inLantern, secret));
    const switchTo = (organization_id: string, { session_token }: AuthStateResponse) =>
      stateOf(
        send(session_token, 'POST', 'adminapi/v1/stytch/sessions/exchange', {
          session_token,
          organization_id,
        }),
      );
    const inNorthwind = await switchTo(NORTHWIND, whole);
    expect(await mayReadChats(inNorthwind)).toBe(403);
    // Both orgs now know the factors that were given, so nothing more is asked.
    const back = await switchTo(LANTERN, await givePhone(inNorthwind));
    expect(await mayReadChats(back)).toBe(200);
    expect(await mayReadChats(await switchTo(NORTHWIND, back))).toBe(200);
  });

  it.each([
    ['replaced', (owner: AuthStateResponse) => sendCode(owner, '+41447654321').then(() => enterCode(owner))],
    [
      'removed',
      ({ session_token }: AuthStateResponse) =>
        send(session_token, 'DELETE', 'adminapi/v1/stytch/organizations/o/members/mfa_phone_numbers/m'),
    ],
  ])('lets in nobody who waits with the password alone while it is %s', async (_, change) => {
    const [owner, thief] = [await givePhone(await signIn()), await signIn()];
    expect((await change(owner)).ok).toBe(true);
    const answer = await send(undefined, 'POST', 'adminapi/v1/refreshTokens/exchange', thief.refresh_token);
    expect([answer.status, await mayReadChats(thief), await mayReadChats(owner)]).toEqual([401, 401, 200]);
  });

  it('uses each code once, and is locked out after five wrong ones', async () => {
    const session = await signIn();
    await sendCode(session);
    const code = service.context.outbox.list()[0]?.code ?? '';
    const attempts = ['000000', code, code, 'a', 'b', 'c', 'd', code];
    const statuses = [];
    for (const attempt of attempts) {
      statuses.push((await enterCode(session, attempt)).status);
    }
    expect(statuses).toEqual([400, 200, 400, 400, 400, 400, 429, 429]);
    await expect(signIn()).resolves.toBeDefined();
  });

  it('gets no more attempts by a right code in another org', async () => {
    policy(LANTERN, false, 'SmsOtp');
    const [session, elsewhere] = [await signIn(), await signIn(LANTERN)];
    const statuses = [];
    for (const attempt of ['a', 'b', 'c', 'd', 'e']) {
      await givePhone(elsewhere);
      statuses.push((await enterCode(session, attempt)).status);
    }
    expect(statuses).toEqual([400, 400, 400, 400, 429]);
  });

  it('can not use a code that is too old', async () => {
    const session = await signIn();
    await sendCode(session);
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11 * 60_000 });
    expect((await enterCode(session)).status).toBe(400);
    vi.useRealTimers();
  });

  it('reads why a method does not work that the org has stopped to allow', async () => {
    policy(NORTHWIND, true, 'Totp');
    const answer = await sendCode(await signIn());
    expect([answer.status, await answer.text()]).toEqual([400, expect.stringContaining("doesn't allow")]);
  });
});

it('sends only so many codes to a phone that may be somebody else’s, and all that its owner asks for', async () => {
  policy(NORTHWIND, false, 'SmsOtp');
  const session = await signIn();
  const ask = async (count: number) => {
    const answers = await Promise.all(Array.from({ length: count }, () => sendCode(session)));
    return new Set(answers.map(({ status }) => status));
  };
  expect(await ask(10)).toEqual(new Set([200, 400]));
  expect((await enterCode(session)).status).toBe(200);
  expect(await ask(10)).toEqual(new Set([200]));
});

it('leaves pages open that were there before the factor', async () => {
  policy(NORTHWIND, false, 'SmsOtp');
  const [former, session] = [await signIn(), await signIn()];
  await givePhone(session);
  const { refresh_token } = former;
  const refreshed = await stateOf(
    send(undefined, 'POST', 'adminapi/v1/refreshTokens/exchange', refresh_token),
  );
  expect(await mayReadChats(refreshed)).toBe(200);
  // But such a page can't be used to replace it.
  expect((await sendCode(refreshed, '+41447654321')).status).toBe(403);
});

it('replaces the secret of an authenticator app only with the first right code', async () => {
  policy(NORTHWIND, true, 'Totp');
  const session = await signIn();
  const { secret: old, qr_code } = await newSecret(session);
  expect(qr_code).toMatch(/^data:image\/png/);
  await stateOf(enterAppCode(session, old));
  await newSecret(session);
  const later = Date.now() + 60_000;
  vi.useFakeTimers({ toFake: ['Date'], now: later });
  const again = await signIn();
  expect((await enterAppCode(again, old)).status).toBe(200);
  // The same code a second time.
  expect((await enterAppCode(again, old)).status).toBe(400);
  vi.useRealTimers();
});

it('lets a visitor of another org read the rules of their own one, and nothing else there', async () => {
  policy(LANTERN, false, 'Totp');
  const home = await signIn(LANTERN, 'kaya@lantern.example');
  const visit = await stateOf(
    send(home.session_token, 'POST', 'adminapi/v1/stytch/sessions/exchange', {
      session_token: home.session_token,
      organization_id: NORTHWIND,
    }),
  );
  const homeId = home.member?.trusted_metadata.org_id;
  const read = (path: string, method = 'GET') =>
    send(visit.session_token, method, `adminapi/v1/orgs/${homeId}/${path}`);
  expect(await (await read('securityPolicy')).json()).toMatchObject({ mfaMethods: ['Totp'] });
  expect([(await read('securityPolicy', 'PUT')).status, (await read('users')).status]).toEqual([403, 403]);
  const ann = await signIn();
  const foreign = await send(ann.session_token, 'GET', `adminapi/v1/orgs/${homeId}/securityPolicy`);
  expect(foreign.status).toBe(403);
});
