import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';

import type { AuthStateResponse, DiscoveryResponse } from '@common/protocol/auth-records';

import { RunningService } from '../../service';
import { signInForTest, startForTest } from '../../testing';

const NILS = 'nils@meadow.example';
const PASSWORD = 'harbour-Lantern-78';

let service: RunningService;
beforeAll(async () => {
  service = await startForTest();
});
afterAll(() => service.close());

const post = (path: string, body: object, token?: string, method = 'POST') =>
  fetch(`${service.url}/adminapi/v1/${path}`, {
    method,
    headers: { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) },
    ...(method !== 'GET' && { body: JSON.stringify(body) }),
  });

const redirect = () => `${service.url}/registration-authenticate`;
const found = (ownerEmail: string) => post('orgs', { ownerEmail, loginRedirectUrl: redirect() });

/** Follows the newest link that was mailed to somebody. */
async function follow(email: string) {
  const link = service.context.outbox.list().find((mail) => mail.to === email && mail.link)?.link ?? '';
  const token = new URL(link).searchParams.get('token');
  const answer = await post('stytch/magic_links/authenticate', { magic_links_token: token });
  const state = (await answer.json()) as AuthStateResponse;
  const { org_id: orgId = '', user_id: userId = '' } = state.member?.trusted_metadata ?? {};
  const complete = (fields: object) =>
    post(
      `orgs/${orgId}/users/${userId}/registration/complete`,
      { firstName: 'Uma', lastName: 'One', password: PASSWORD, inviteRedirectUrl: redirect(), ...fields },
      state.session_token,
    );
  return { status: answer.status, state, orgId, userId, token: state.session_token, complete };
}

const signIn = (email: string, organizationId = '') =>
  post('stytch/passwords/authenticate', {
    email_address: email,
    password: PASSWORD,
    organization_id: organizationId,
  });

describe('somebody without an account', () => {
  it('founds an org with all that it needs, and gets in only by signing in', async () => {
    const email = 'uma@somewhere.example';
    expect((await found(email)).status).toBe(204);
    const { state, orgId, userId, token, complete } = await follow(email);
    expect(state.organization?.trusted_metadata.has_completed_registration).toBe('False');

    for (const path of [`orgs/${orgId}/users`, `orgs/${orgId}/users/${userId}/permissions`, 'orgs']) {
      expect((await post(path, {}, token, 'GET')).status).toBe(403);
    }
    expect((await post('stytch/totp', {}, token)).status).toBe(403);

    const rename = () => post(`orgs/${orgId}/registration/complete`, { orgName: 'Willow' }, token);
    // Each step can be repeated, since its answer may have been lost.
    expect([(await rename()).status, (await rename()).status]).toEqual([204, 204]);
    expect((await complete({ password: 'password1' })).status).toBe(400);
    expect((await complete({ jobTitle: 'Founder' })).status).toBe(204);
    expect((await complete({ jobTitle: 'Founder' })).status).toBe(204);
    expect((await rename()).status).toBe(403);
    expect((await complete({ password: 'another-Lantern-79' })).status).toBe(403);

    const session = (await (
      await signIn(email, state.organization?.organization_id)
    ).json()) as AuthStateResponse;
    expect(session.organization).toMatchObject({
      organization_name: 'Willow',
      trusted_metadata: { has_completed_registration: 'True' },
    });
    const spaces = await fetch(`${service.url}/api/v1/orgs/${orgId}/spaces`, {
      headers: { Authorization: `Bearer ${session.session_token}` },
    });
    expect(await spaces.json()).toMatchObject([{ name: 'Home' }]);
  });

  it('is offered no org that nobody has set up yet, when signed in to another one', async () => {
    const ann = await signInForTest(service, 'ann@northwind.example');
    const before = await ann.get<unknown[]>('adminapi/v1/orgs');
    await found('ann@northwind.example');
    expect(await ann.get('adminapi/v1/orgs')).toEqual(before);
  });

  it('gets another link to the same org when they ask again', async () => {
    await found('ivo@somewhere.example');
    const first = await follow('ivo@somewhere.example');
    await found('ivo@somewhere.example');
    expect((await follow('ivo@somewhere.example')).orgId).toBe(first.orgId);
  });
});

describe('an invited member', () => {
  it('can not rename the org, and gets a new link when choosing a password takes too long', async () => {
    const { orgId, token, complete } = await follow(NILS);
    expect((await post(`orgs/${orgId}/registration/complete`, { orgName: 'Mine' }, token)).status).toBe(403);
    expect((await follow(NILS)).status).toBe(400);

    // How long a session may be idle is for those who are in.
    service.context.db.run(
      `UPDATE orgs SET security_policy = json_set(security_policy, '$.inactivityRevokeMinutes', 15) WHERE id = ?`,
      orgId,
    );
    for (const minutes of [6, 90]) {
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + minutes * 60_000 });
      const late = await complete({ nickname: 'Ni' });
      expect([late.status, await late.text()]).toEqual([400, 'SET_PASSWORD_FAILED']);
    }
    const again = await follow(NILS);
    expect((await again.complete({})).status).toBe(204);
    vi.useRealTimers();
    expect((await signIn(NILS, 'organization-meadow')).status).toBe(200);
  });

  it('registers after an e-mail code too, but nobody does twice', async () => {
    const exchange = async (email: string, organization_id: string) => {
      await post('stytch/otps/email/discovery/send', { email_address: email });
      const { code } = service.context.outbox.list()[0] ?? {};
      const answer = await post('stytch/otps/email/discovery/authenticate', { email_address: email, code });
      const { intermediate_session_token } = (await answer.json()) as DiscoveryResponse;
      return post('stytch/discovery/intermediate_sessions/exchange', {
        intermediate_session_token,
        organization_id,
      });
    };
    await found('noa@somewhere.example');
    const { state } = await follow('noa@somewhere.example');
    const organizationId = state.organization?.organization_id ?? '';
    expect((await exchange('noa@somewhere.example', organizationId)).status).toBe(200);
    expect((await exchange('ann@northwind.example', organizationId)).status).toBe(403);
    expect((await exchange('ann@northwind.example', 'organization-northwind')).status).toBe(400);
  });
});
