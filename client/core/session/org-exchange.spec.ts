import { TestBed } from '@angular/core/testing';

import { OrgExchange } from './org-exchange';
import { PendingLoginOrg } from './pending-login-org';
import { SessionRefresh } from './session-refresh';
import { SessionStore } from './session-store';
import { authAnswer, member, startPage } from './testing/session-harness';

const EXCHANGE = 'sessions/exchange';

function start() {
  const page = startPage();
  const store = TestBed.inject(SessionStore);
  const exchange = TestBed.inject(OrgExchange);
  return {
    ...page,
    store,
    exchange,
    /**
     * Answers the page's request for a switch of orgs, if there is one, and gives the org that it asked for.
     */
    followSwitch: async () => {
      await page.pass();
      const [request] = page.http.match(({ url }) => url.includes(EXCHANGE));
      if (!request) {
        return undefined;
      }
      const { organization_id: orgId } = request.request.body as { organization_id: string };
      request.flush(authAnswer({ member: member('member-ann', { org_id: orgId }) }));
      await page.pass();
      return orgId;
    },
  };
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('after a sign-in', () => {
  const lastUsed = (orgId: string) => ({ member: member('member-ann', { last_used_org_id: orgId }) });

  it.each([
    ['stays where it is', undefined, 'org-1', undefined],
    ['goes on to the org used last', undefined, 'org-2', 'org-2'],
    ['prefers the org that the person was on the way to', 'org-3', 'org-2', 'org-3'],
    ['stays in it when it is there already', 'org-1', 'org-2', undefined],
  ])('the session %s', async (_, pending, last, expected) => {
    const { exchange, store, followSwitch } = start();
    if (pending) {
      PendingLoginOrg.set({ orgId: pending });
    }
    exchange.updateAuthState(authAnswer(lastUsed(last)));
    expect(store.isSwitchingToGuestOrg()).toBe(expected !== undefined);
    await expect(followSwitch()).resolves.toBe(expected);
    expect(store.isSwitchingToGuestOrg()).toBe(false);
    expect(PendingLoginOrg.peek()).toBeUndefined();
  });

  it('a second factor comes first, and the way to the org is kept', async () => {
    const { exchange, store, followSwitch } = start();
    PendingLoginOrg.set({ orgId: 'org-3' });
    const config = { member_mfa_options: { totp_registration_id: '7' }, mfa_methods: ['Totp'] as const };
    expect(exchange.updateAuthState(authAnswer({ halvio_mfa_required: config }))).toBe(true);
    expect(store.mfaConfig()).toBe(config);
    await expect(followSwitch()).resolves.toBeUndefined();

    exchange.updateAuthState(authAnswer(lastUsed('org-2')), false, false);
    await expect(followSwitch()).resolves.toBe('org-3');
  });

  it.each([
    ['can no longer be reached', 403, null],
    ['asks for another way in', 200, authAnswer({ session_token: undefined, refresh_token: undefined })],
  ])('an org that %s does not keep the person out', async (_, status, refusal) => {
    const { exchange, store, pass, answer } = start();
    const signIn = authAnswer(lastUsed('org-2'));
    exchange.updateAuthState(signIn);
    await pass();
    await answer(EXCHANGE, refusal, status);
    expect(store.isSwitchingToGuestOrg()).toBe(false);
    expect(store.isExchangingSession()).toBe(false);
    expect(store.sessionToken()).toBe(signIn.session_token);
  });

  it('the way to an org is forgotten after ten minutes', async () => {
    const { pass } = start();
    PendingLoginOrg.set({ orgId: 'org-3' });
    await pass(599_999);
    expect(PendingLoginOrg.peek()).toEqual({ orgId: 'org-3' });
    await pass(1);
    expect(PendingLoginOrg.peek()).toBeUndefined();
  });
});

describe('a switch of orgs', () => {
  it('waits for the refresh that is under way, and goes out with the new token', async () => {
    const { exchange, store, pass, http, answer } = start();
    exchange.updateAuthState(authAnswer({ refresh_token: 'first' }));
    void TestBed.inject(SessionRefresh).refreshSession('first');
    const switched = exchange.exchangeSession('org-2');
    await pass();
    http.expectNone(({ url }) => url.includes(EXCHANGE));
    const renewed = authAnswer();
    await answer('refreshTokens/exchange', renewed);
    const request = http.expectOne(({ url }) => url.includes(EXCHANGE));
    expect(request.request.body).toEqual({ session_token: renewed.session_token, organization_id: 'org-2' });
    request.flush(authAnswer({ session_token: undefined }));
    await expect(switched).resolves.toEqual({ needsPrimary: true, needsMfa: false });
    expect(store.sessionToken()).toBe(renewed.session_token);
    expect(store.isExchangingSession()).toBe(false);
  });

  it('renews a session token that the service refuses, and goes on', async () => {
    const { exchange, store, pass, answer } = start();
    exchange.updateAuthState(authAnswer());
    const switched = exchange.exchangeSession('org-2');
    await pass();
    await answer(EXCHANGE, null, 401);
    const renewed = authAnswer();
    await answer('refreshTokens/exchange', renewed);
    await answer(EXCHANGE, authAnswer({ session_token: 'of org-2' }));
    await expect(switched).resolves.toEqual({ needsPrimary: false, needsMfa: false });
    expect(store.sessionToken()).toBe('of org-2');
  });

  it('that was cancelled, or left by a log-out, changes nothing when it is answered', async () => {
    for (const leave of ['cancel', 'logout']) {
      TestBed.resetTestingModule();
      const { exchange, store, pass, answer } = start();
      exchange.updateAuthState(authAnswer());
      const switched = exchange.exchangeSession('org-2');
      await pass();
      if (leave === 'cancel') {
        exchange.cancelActiveExchange();
      } else {
        store.clear();
      }
      const held = store.sessionToken();
      await answer(EXCHANGE, authAnswer());
      await expect(switched).resolves.toBeUndefined();
      expect(store.sessionToken()).toBe(held);
      expect(store.isExchangingSession()).toBe(false);
    }
  });
});
