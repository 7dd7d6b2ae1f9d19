/*
 * Runs logins through an org's own OpenID Connect provider from end to end, with a provider on a
 * local port and `fetch` in place of a browser. `beforeAll` starts the server, the service and the
 * provider in that order, because each needs an address that the one before it yields. `logIn`
 * queues accounts, follows the redirects until the client's page is reached, and redeems the token
 * found there. The tests share one service and database, so what one of them changes stays for the
 * next.
 */
import { createServer } from 'node:http';
import { AddressInfo } from 'node:net';
import { Provider } from 'oidc-provider';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';

import type { AuthStateResponse } from '@common/protocol/auth-records';

import { addIdentityProvider, identityProvider } from '../../orgs/identity-providers';
import { RunningService } from '../../service';
import { signInForTest, startForTest } from '../../testing';

const ANN = 'ann@northwind.example';

/** The accounts that log in, one each time that the provider asks. Without one, the person cancels. */
let accounts: string[] = [];
let provider: Provider;
let service: RunningService;
let id = '';

/**
 * The handler looks up `provider` at each request, so the server can listen before there is one.
 * That order is needed because the provider's own address contains the port.
 */
const server = createServer((request, response) => {
  if (!request.url?.startsWith('/log-in')) {
    return provider.callback()(request, response);
  }
  // An empty queue and an empty name both give '', which ends below as `access_denied`.
  const account = accounts.shift() ?? '';
  const grant = new provider.Grant({ accountId: account, clientId: 'halvio' });
  grant.addOIDCScope('openid email profile');
  return void grant
    .save()
    .then((grantId) => ({ login: { accountId: account }, consent: { grantId } }))
    .then((result) =>
      provider.interactionFinished(request, response, account ? result : { error: 'access_denied' }),
    );
});

beforeAll(async () => {
  // The provider tells at length that it is set up for a test.
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'info').mockReturnValue();
  // Port 0 lets the system choose a free one, which is read back for `authority`.
  await new Promise<void>((resolve) => server.listen(0, 'localhost', resolve));
  const authority = `http://localhost:${(server.address() as AddressInfo).port}`;
  service = await startForTest({ allowLocalBots: true });
  const { orgId, get, send } = await signInForTest(service, ANN);
  // A host of `localhost` doesn't end in `.example`, so the service asks this provider for real
  // instead of playing it. The slash at the end of `authority` exercises the trimming in
  // `discover`.
  id = addIdentityProvider(service.context, orgId, {
    displayName: 'Northwind ID',
    type: 'OIDC',
    config: {
      type: 'OidcConfig',
      metadataUrl: '',
      attributeMapping: { email: '', first_name: '', last_name: '', full_name: '' },
      clientId: 'halvio',
      clientSecret: 's3cret',
      authority: `${authority}/`,
    },
  });
  // The policy is read first and sent back whole, so that only `allowSso` changes.
  const policy = await get<object>('adminapi/v1/orgs/[org]/securityPolicy');
  await send('PUT', 'adminapi/v1/orgs/[org]/securityPolicy', { ...policy, allowSso: true });
  // The provider accepts only registered redirect addresses, and this one exists only once the
  // identity provider has been added.
  const { callbackUrl = '' } = identityProvider(service.context, orgId, id).config;
  provider = new Provider(authority, {
    clients: [{ client_id: 'halvio', client_secret: 's3cret', redirect_uris: [callbackUrl] }],
    claims: { email: ['email', 'email_verified'] },
    features: { devInteractions: { enabled: false } },
    interactions: { url: () => '/log-in' },
    findAccount: (_context, sub) => ({
      accountId: sub,
      claims: () => ({ sub, email: sub, email_verified: !sub.startsWith('unproved') }),
    }),
  });
});
afterAll(async () => {
  vi.restoreAllMocks();
  server.close();
  await service.close();
});

/** Goes where a browser would be sent, up to the client. The provider forgets each time who is logged in. */
async function logIn(...as: string[]) {
  // The last name is also the requested one. With `logIn('mara@…', ANN)` the provider first
  // answers Mara, and Ann when it is asked again.
  accounts = as;
  const home = `${service.url}/sso-authenticate`;
  const cookies = new Map<string, string>();
  const query = { connection_id: id, login_redirect_url: `${home}?requested_email=${as.at(-1)}` };
  const visited = [`${service.url}/v1/public/sso/start?${new URLSearchParams(query)}`];
  while (!visited.at(-1)?.startsWith(home)) {
    const address = visited.at(-1) ?? '';
    const Cookie = [...cookies].map((cookie) => cookie.join('=')).join('; ');
    // Redirects are followed by hand, since `fetch` keeps no cookies between them and the tests
    // look at the addresses on the way.
    const answer = await fetch(address, { redirect: 'manual', headers: { Cookie } });
    for (const cookie of answer.headers.getSetCookie()) {
      const [, name = '', value = ''] = /^([^=]+)=([^;]*)/.exec(cookie) ?? [];
      // Dropping the session cookies is what makes the provider forget. The others have to stay,
      // because they tie its login page to the login that has begun.
      if (!name.startsWith('_session')) {
        cookies.set(name, value);
      }
    }
    const next = answer.headers.get('Location');
    // A page without a redirect would keep the loop on the same address for ever.
    if (!next) {
      throw new Error(`${address} answered ${answer.status}: ${await answer.text()}`);
    }
    // `Location` may be relative, as `/log-in` is, so it is resolved against the address that sent
    // it.
    visited.push(new URL(next, address).href);
  }
  const token = new URL(visited.at(-1) ?? '').searchParams.get('token');
  const answer = await fetch(`${service.url}/adminapi/v1/stytch/sso/authenticate`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ sso_token: token }),
  });
  return { answer, visited };
}

it('lets in whom a provider vouches for, once', async () => {
  const { answer, visited } = await logIn(ANN);
  expect(((await answer.json()) as AuthStateResponse).member?.email_address).toBe(ANN);
  // The last address but one is the service's callback. Its login was taken at the first visit, so
  // the same answer finds none.
  expect((await fetch(visited.at(-2) ?? '', { redirect: 'manual' })).status).toBe(400);
});

it('vouches for nobody in another org', async () => {
  const { answer } = await logIn(ANN);
  const { session_token } = (await answer.json()) as AuthStateResponse;
  // Allows single sign-on in every org, so that a policy without it can't be the reason why the
  // exchange gives no session token.
  service.context.db.run(
    `UPDATE orgs SET security_policy = json_set(security_policy, '$.allowSso', json('true'))`,
  );
  const exchange = await fetch(`${service.url}/adminapi/v1/stytch/sessions/exchange`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ session_token, organization_id: 'organization-lantern' }),
  });
  const { organization, ...rest } = (await exchange.json()) as AuthStateResponse;
  expect([organization?.organization_id, rest.session_token]).toEqual(['organization-lantern', undefined]);
});

it('asks again if somebody else is still logged in at the provider', async () => {
  const { answer, visited } = await logIn('mara@northwind.example', ANN);
  expect(visited.filter((address) => address.includes('prompt=login'))).toHaveLength(1);
  expect(((await answer.json()) as AuthStateResponse).member?.email_address).toBe(ANN);
});

it.each([
  ['a stranger', 'eve@elsewhere.example', 'nobody here has that address'],
  ['an address that nobody has proved', 'unproved@northwind.example', "doesn't tell your e-mail address"],
  ['somebody who cancels', '', "You haven't logged in with Northwind ID."],
])('refuses %s and says why', async (_who, as, reason) => {
  // Refusals travel inside the token too, so the redirects still reach the client's page and the
  // 400 comes from redeeming.
  const { answer } = await logIn(as);
  expect([answer.status, await answer.text()]).toEqual([400, expect.stringContaining(reason)]);
});

it('asks for no password of its own in place of the provider', async () => {
  const query = new URLSearchParams({ connection_id: id, login_redirect_url: service.url });
  const body = new URLSearchParams({ email: ANN, password: service.demoAccounts[0]?.password ?? '' });
  const answer = await fetch(`${service.url}/v1/public/sso/start?${query}`, { method: 'POST', body });
  expect(answer.status).toBe(404);
});
