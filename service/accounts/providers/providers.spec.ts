import { afterAll, beforeAll, expect, it } from 'vitest';

import type { AuthStateResponse } from '@common/protocol/auth-records';
import type { IdentityProvider } from '@common/protocol/org-records';

import { RunningService } from '../../service';
import { signInForTest, startForTest } from '../../testing';

const VERA = 'vera@harbour.example';
const IRIS = 'iris@juniper.example';

let service: RunningService;
beforeAll(async () => {
  service = await startForTest();
});
afterAll(() => service.close());

const home = () => `${service.url}/oauth-authenticate?next_route=%2Fa`;

const startAddress = (returnAddress = home(), organization = 'organization-harbour') =>
  `${service.url}/v1/b2b/public/oauth/google/start?${new URLSearchParams({
    organization_id: organization,
    provider_login_hint: VERA,
    login_redirect_url: returnAddress,
  })}`;

const firstProvider = () =>
  service.context.db.get<{ id: string }>('SELECT id FROM identity_providers')?.id ?? '';

const ssoAddress = (id = firstProvider()) => {
  const query = new URLSearchParams({ connection_id: id, login_redirect_url: home() });
  return `${service.url}/v1/public/sso/start?${query}`;
};

const logIn = (address: string, email: string, password = service.demoAccounts[0]?.password ?? '') =>
  fetch(address, { method: 'POST', body: new URLSearchParams({ email, password }), redirect: 'manual' });

async function tokenFrom(address: string, email: string): Promise<string> {
  const back = new URL((await logIn(address, email)).headers.get('Location') ?? '');
  expect(back.searchParams.get('next_route')).toBe('/a');
  return back.searchParams.get('token') ?? '';
}

const redeem = (kind: 'oauth' | 'sso', token: string, requested_email?: string) =>
  fetch(`${service.url}/adminapi/v1/stytch/${kind}/authenticate`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ [`${kind}_token`]: token, requested_email }),
  });

it('signs in once with the token that a provider gives', async () => {
  const token = await tokenFrom(startAddress(), VERA);
  expect((await redeem('sso', token)).status).toBe(400);
  const state = (await (await redeem('oauth', token, 'Vera@Harbour.example')).json()) as AuthStateResponse;
  expect(state.member?.email_address).toBe(VERA);
  expect(state.member_session?.authentication_factors[0]?.type).toBe('oauth');
  expect((await redeem('oauth', token)).status).toBe(400);
});

it("signs in with an org's own provider", async () => {
  const state = (await (
    await redeem('sso', await tokenFrom(ssoAddress(), IRIS))
  ).json()) as AuthStateResponse;
  expect(state.organization?.organization_name).toBe('Juniper Press');
});

it('lets admins delete a provider only if they have come by another way', async () => {
  const signIn = async (id: string) =>
    (await (await redeem('sso', await tokenFrom(ssoAddress(id), IRIS))).json()) as AuthStateResponse;
  const iris = await signInForTest(service, IRIS, 'Juniper Press', 'sso');
  const providers = 'adminapi/v1/orgs/[org]/identityProviders';
  const [first] = await iris.get<IdentityProvider[]>(providers);
  const second = { ...first, displayName: 'Second ID' };
  const created = await iris.send('POST', providers, second);
  const secondId = created.headers.get('Location')?.split('/').at(-1) ?? '';
  const remove = async (token?: string) => {
    const headers = { Authorization: `Bearer ${token}` };
    const answer = await iris.send('DELETE', `${providers}/${first?.id}`, undefined, headers);
    return [answer.status, await answer.text()];
  };
  const refused = [400, expect.stringContaining('Log in by one of the ways that stay open first.')];
  expect(await remove((await signIn(first?.id ?? '')).session_token)).toEqual(refused);
  // Nobody knows by which provider earlier sessions came.
  expect(await remove(iris.token)).toEqual(refused);

  // A provider that was changed since may have a typing error now.
  const { session_token: before } = await signIn(secondId);
  await iris.send('PUT', `${providers}/${secondId}`, second);
  expect(await remove(before)).toEqual(refused);

  // Who goes on in another program, and there from one org to another, has still come by the same one.
  const post = async (path: string, body: unknown) =>
    (await (await iris.send('POST', `adminapi/v1/${path}`, body)).json()) as AuthStateResponse;
  const { refresh_token } = await signIn(secondId);
  const { session_token } = await post('refreshTokens/exchange?isTakenOver=true', refresh_token);
  const organization_id = 'organization-juniper';
  const next = await post('stytch/sessions/exchange', { session_token, organization_id });
  expect(await remove(next.session_token)).toEqual([204, '']);
});

it('refuses another account than the one that was asked for', async () => {
  const answer = await redeem('oauth', await tokenFrom(startAddress(), VERA), 'milo@harbour.example');
  expect([answer.status, await answer.text()]).toEqual([400, expect.stringContaining(VERA)]);
});

it('lets nobody in without the password', async () => {
  const answer = await logIn(startAddress(), VERA, 'wrong');
  expect([answer.status, await answer.text()]).toEqual([400, expect.stringContaining('password is wrong')]);
});

it('reads no more fields than a login has, since thousands would keep the service busy', async () => {
  const login = new URLSearchParams({ email: VERA, password: service.demoAccounts[0]?.password ?? '' });
  const headers = { 'Content-Type': 'application/x-www-form-urlencoded' };
  const body = `${'a&'.repeat(100)}${login}`;
  expect((await fetch(startAddress(), { method: 'POST', headers, body })).status).toBe(400);
});

it('honours the policy of the org', async () => {
  const address = startAddress(home(), 'organization-northwind');
  expect((await redeem('oauth', await tokenFrom(address, 'ann@northwind.example'))).status).toBe(400);
});

it('sends tokens only to the client', async () => {
  const address = startAddress('https://evil.example/oauth-authenticate');
  expect([(await fetch(address)).status, (await logIn(address, VERA)).status]).toEqual([400, 400]);
});
