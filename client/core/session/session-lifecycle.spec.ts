import { TestBed } from '@angular/core/testing';

import { AuthMember } from '@common/protocol/auth-records';

import { EmbeddedPage } from '../environment/embedded-page';
import { WindowToken } from '../environment/window-token';
import { LeaveGuard } from '../window/leave-guard';
import { SessionLifecycle, isAuthInert } from './session-lifecycle';
import { SessionRefresh } from './session-refresh';
import { SessionStore } from './session-store';
import { SignOut } from './sign-out';
import { authAnswer, member, startPage, storedSession, tokenFor } from './testing/session-harness';

const REFRESH = 'refreshTokens/exchange';
const stored = (key: string) => localStorage.getItem(`halvio-ui-${key}`);

function start(...page: Parameters<typeof startPage>) {
  const harness = startPage(...page);
  TestBed.inject(SessionLifecycle);
  return { ...harness, store: TestBed.inject(SessionStore) };
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('a page that starts', () => {
  it('resumes the stored session and keeps the renewed one for the next visit', async () => {
    const { store, pass, answer } = start('/', storedSession());
    expect(store.user()?.member_id).toBe('member-ann');
    await pass();
    await answer(REFRESH, authAnswer({ refresh_token: 'renewed' }));
    expect(store.refreshToken()).toBe('renewed');
    expect(stored('stytch_refresh_token')).toBe('renewed');
  });

  it('waits for nothing when one of the four values is missing or broken', async () => {
    const { store, pass, waiting } = start('/', { ...storedSession(), stytch_session: 'not JSON' });
    expect(store.hasTriedToRefreshToken()).toBe(true);
    await pass();
    expect(waiting(REFRESH)).toBe(0);
  });

  it.each(['/signup', '/oauth-authenticate?token=1', '/electron-exchange-session?session_token=1'])(
    'begins without a session at %s, and ends the stored one only with a new sign-in',
    (route) => {
      const { store } = start(route, storedSession());
      store.clearStorageValues();
      expect(store.sessionToken()).toBeUndefined();
      expect(stored('stytch_refresh_token')).toBe('stored-refresh');

      store.hold({ sessionToken: 'of Ben', refreshToken: 'refresh of Ben' });
      expect(stored('stytch_refresh_token')).toBe('refresh of Ben');
      expect(stored('stytch_member')).toBeNull();
    },
  );

  it('says who is signed in while it begins anew, and keeps a mere registration to itself', () => {
    const { store } = start('/registration-authenticate?token=1', storedSession());
    expect(store.signedInMember()?.member_id).toBe('member-ann');
    const factor = { sequence_order: 'PRIMARY', type: 'magic_link' };
    store.hold({
      session: { organization_id: 'org', authentication_factors: [factor] },
      user: member('member-ben'),
      sessionToken: 'of the registration',
    });
    expect(stored('stytch_token')).not.toBe('of the registration');
    expect(store.signedInMember()?.member_id).toBe('member-ann');
  });

  it('resumes the session on the page that switches orgs, which may have been loaded again', () => {
    expect(start('/exchange-session/7', storedSession()).store.user()?.member_id).toBe('member-ann');
  });

  it('leaves the stored session alone in the pop-up of an embed', () => {
    const { store } = start(
      '/login?is_embed_popup=true&embed_channel_id=7&electron_protocol=evil',
      storedSession(),
    );
    store.hold({ sessionToken: 'of the pop-up' });
    expect(stored('stytch_token')).not.toBe('of the pop-up');
    expect(store.authContext()).toMatchObject({ embedChannelId: '7', electronProtocol: 'halvio' });

    store.registerAuthContext({ ...store.authContext(), isEmbedPopup: false, embedChannelId: undefined });
    expect(store.authContext()).toMatchObject({ isEmbedPopup: true, embedChannelId: '7' });
  });

  it.each([
    ['/calls/7', true],
    ['/settings/connectedApps/', true],
    ['/settings/integrations/7', true],
    ['/settings/integrations/7/edit', false],
    ['/settings/integrations', false],
    ['/channels/calls', false],
    ['/', false],
  ])('at %s takes no part in the session: %s', (route, isInert) => {
    expect(isAuthInert(route)).toBe(isInert);
  });

  it.each([
    [20, true],
    [600, true],
    // As on a laptop that gets its network first, and then its VPN.
    [600, false],
  ])(
    'gets its session back within 5 s after an outage of %i s, with a network: %s',
    async (outageS, isOn) => {
      const { store, isOnline, isApiUp, pass, answer, waiting } = start('/', storedSession());
      isOnline.set(isOn);
      isApiUp.set(false);
      await pass(outageS * 1000);
      isOnline.set(true);
      await pass(1000);
      expect(waiting(REFRESH)).toBe(0);
      isApiUp.set(true);
      await pass(5000);
      await answer(REFRESH, authAnswer({ refresh_token: 'renewed' }));
      expect(store.refreshToken()).toBe('renewed');
    },
  );
});

describe('a page that goes offline', () => {
  it('renews its session when it is back, then says so, each time', async () => {
    const { isOnline, events, pass, answer } = start('/', storedSession());
    await pass();
    await answer(REFRESH, authAnswer());
    for (const times of [1, 2]) {
      isOnline.set(false);
      await pass();
      isOnline.set(true);
      await pass(200);
      await answer(REFRESH, authAnswer());
      expect(events).toEqual(Array(times).fill('BackOnline'));
    }
  });

  it('says nothing when nobody is signed in', async () => {
    const { isOnline, events, pass } = start();
    isOnline.set(false);
    await pass();
    isOnline.set(true);
    await pass(1000);
    expect(events).toEqual([]);
  });

  it('waits for the screen to be unlocked', async () => {
    const { isOnline, isLocked, pass, waiting } = start('/', storedSession(tokenFor()));
    await pass();
    isLocked.set(true);
    isOnline.set(false);
    await pass();
    isOnline.set(true);
    waiting(REFRESH);
    await pass(1000);
    expect(waiting(REFRESH)).toBe(0);
  });
});

describe('another tab', () => {
  const annElsewhere = { ...member('member-ann-in-lantern'), email_address: member().email_address };
  const change = (oldMember: string | null, newMember: string | AuthMember | null) =>
    window.dispatchEvent(
      new StorageEvent('storage', {
        key: 'halvio-ui-stytch_member',
        oldValue: oldMember && JSON.stringify(member(oldMember)),
        newValue: JSON.stringify(typeof newMember === 'string' ? member(newMember) : newMember),
      }),
    );

  it.each([
    ['another org', annElsewhere],
    // In an org that she visits she stays the same member.
    ['a connected org', member()],
  ])('that goes on in %s leaves this one where it is, until its session ends', async (_, elsewhere) => {
    const assign = vi.fn();
    const page = {
      document,
      location: { ...window.location, assign },
      addEventListener: window.addEventListener.bind(window),
      removeEventListener: window.removeEventListener.bind(window),
    };
    const { store, events, pass, answer } = start('/', storedSession(), [
      { provide: WindowToken, useValue: page },
    ]);
    await pass();
    await answer(REFRESH, authAnswer({ refresh_token: 'from Northwind' }));
    const goOnInLantern = () => {
      localStorage.setItem('halvio-ui-stytch_member', JSON.stringify(elsewhere));
      localStorage.setItem('halvio-ui-stytch_refresh_token', 'for Lantern');
    };
    goOnInLantern();
    change('member-ann', elsewhere);
    expect(events).toEqual([]);
    store.hold({ refreshToken: 'renewed', sessionToken: tokenFor() });
    expect(stored('stytch_refresh_token')).toBe('for Lantern');
    for (const hasEndedThere of [false, true]) {
      if (hasEndedThere) {
        localStorage.removeItem('halvio-ui-stytch_refresh_token');
      }
      window.dispatchEvent(new Event('focus'));
      expect(stored('stytch_refresh_token')).toBe('renewed');
    }
    goOnInLantern();
    store.restore();
    expect([store.refreshToken(), store.user()?.member_id]).toEqual(['renewed', 'member-ann']);

    void TestBed.inject(SessionRefresh)
      .refreshSession('renewed')
      .catch(() => undefined);
    await pass();
    await answer(REFRESH, {}, 401);
    expect(assign).toHaveBeenCalledOnce();
    store.restore();
    expect(store.refreshToken()).toBe('for Lantern');
  });

  it('in another org goes on when the service ends the session of this one', async () => {
    const { events, pass, answer, waiting } = start('/', storedSession());
    await pass();
    await answer(REFRESH, {}, 401);
    expect(events).toEqual(['Logout', 'ResetData']);
    // A revocation would end the whole login, and the removal of the member is the sign of a log-out.
    expect(waiting('sessions/revoke')).toBe(0);
    expect([stored('stytch_refresh_token'), stored('stytch_member')]).toEqual([null, expect.any(String)]);
  });

  it('that signs in as somebody else keeps its session: this page lets go of its own in memory only', () => {
    const { store, events, waiting } = start('/', storedSession());
    localStorage.setItem('halvio-ui-stytch_token', 'token of Ben');
    change('member-ann', 'member-ben');
    expect(events).toEqual(['Logout', 'ResetData']);
    expect(store.sessionToken()).toBeUndefined();
    expect(stored('stytch_token')).toBe('token of Ben');
    expect(waiting('sessions/revoke')).toBe(0);
  });

  it('that logs out logs this one out; one that renews the same session changes nothing', () => {
    const { store, events, waiting } = start('/', storedSession());
    change('member-ann', 'member-ann');
    expect(store.sessionToken()).toBeDefined();
    change('member-ann', null);
    expect(events).toEqual(['Logout', 'ResetData']);
    expect(waiting('sessions/revoke')).toBe(1);
  });

  it('that logs out leaves the session of an embedded page alone', () => {
    const { store } = start('/embed/full', storedSession(), [{ provide: EmbeddedPage, useValue: true }]);
    change('member-ann', null);
    expect(store.sessionToken()).toBeDefined();
  });
});

it.each([
  [1000, 1000],
  [60_000, 5000],
])('a log-out waits for a message that takes %i ms, but no longer than %i ms', async (duration, patience) => {
  const { events, pass } = start('/', storedSession());
  void TestBed.inject(LeaveGuard).during(new Promise((resolve) => setTimeout(resolve, duration)));
  void TestBed.inject(SignOut).logoutForGood();
  await pass(patience - 1);
  expect(events).toEqual([]);
  await pass(1);
  expect(events).toEqual(['Logout', 'ResetData']);
});
