import { TestBed } from '@angular/core/testing';

import { SessionRefresh } from './session-refresh';
import { SessionStore } from './session-store';
import { authAnswer, member, memberSession, startPage, tokenFor } from './testing/session-harness';

const REFRESH = 'refreshTokens/exchange';
const failure = (promise: Promise<unknown>) =>
  promise.then(
    () => 'none',
    ({ message }: Error) => message,
  );

/** A page that holds a session of Ann. */
function start(sessionToken = tokenFor()) {
  const page = startPage();
  const store = TestBed.inject(SessionStore);
  store.hold({
    session: memberSession(),
    user: member(),
    sessionToken,
    refreshToken: 'first',
    hasTriedToAuthenticate: true,
  });
  return { ...page, store, refresh: TestBed.inject(SessionRefresh) };
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('a refresh', () => {
  it('is one for all who ask at a time', async () => {
    const { refresh, pass, answer } = start();
    const verdicts = Promise.all([refresh.refreshSession('first'), refresh.refreshSession('first')]);
    await pass();
    await answer(REFRESH, authAnswer());
    await expect(verdicts).resolves.toEqual([false, false]);
  });

  it('tells when a visit to a connected org has ended meanwhile', async () => {
    const { refresh, store, events, pass, answer } = start();
    store.hold({ connectedUserId: 'visitor', guestOrgId: 'org-2' });
    const renew = async (changes = {}) => {
      void refresh.updateSession();
      await pass();
      await answer(REFRESH, authAnswer(changes));
    };
    await renew({ halvio_connected_user_id: 'visitor', halvio_connected_org_id: 'org-2' });
    expect(events).toEqual([]);
    await renew();
    expect(events).toEqual(['VisitEnded']);
    expect(store.guestOrgId()).toBe('org-2');
  });

  it.each([
    ['the browser is offline', 'Browser is offline'],
    ['the API does not answer', 'API is not responsive'],
    ['the screen is locked', 'App is suspended or locked'],
    ['an org exchange runs', 'Already exchanging session token'],
  ])('sends nothing while %s', async (situation, message) => {
    const { refresh, store, isOnline, isApiUp, isLocked, pass, waiting } = start();
    isOnline.set(!situation.includes('offline'));
    isApiUp.set(!situation.includes('API'));
    isLocked.set(situation.includes('locked'));
    store.hold({ isExchangingSession: situation.includes('exchange') });
    const failed = failure(refresh.refreshSession('first'));
    await pass();
    expect(waiting(REFRESH)).toBe(0);
    await expect(failed).resolves.toBe(message);
  });

  it.each([0, 408, 429, 500, 503])(
    'that fails with %i is tried again 3, 10, 25, 50 and 90 s after the first failure',
    async (status) => {
      const { refresh, store, isLocked, events, pass, answer, waiting } = start();
      void failure(refresh.refreshSession('first'));
      await pass();
      await answer(REFRESH, null, status);
      await pass(2999);
      expect(waiting(REFRESH)).toBe(0);
      for (const wait of [1, 7000, 15_000]) {
        await pass(wait);
        await answer(REFRESH, null, status);
      }
      isLocked.set(true);
      await pass(25_000);
      expect(waiting(REFRESH)).toBe(0);
      await pass(40_000);
      await answer(REFRESH, null, status);
      await pass(600_000);
      expect(waiting(REFRESH)).toBe(0);
      expect(store.sessionToken()).toBeDefined();
      expect(events).toEqual([]);
    },
  );

  it.each([400, 403, 401])('that is refused with %i ends the session as a log-out does', async (status) => {
    const { refresh, store, events, pass, answer } = start();
    void failure(refresh.refreshSession('first'));
    await pass();
    await answer(REFRESH, null, status);
    expect(store.isEmpty()).toBe(true);
    expect(store.hasTriedToRefreshToken()).toBe(true);
    expect(events).toEqual(['Logout', 'ResetData']);
  });

  it('whose answer comes after a new sign-in changes nothing', async () => {
    const { refresh, store, events, pass, answer } = start();
    const late = failure(refresh.refreshSession('first'));
    await pass();
    store.hold({ user: member('member-ben'), sessionToken: tokenFor(), refreshToken: 'second' });
    const next = refresh.refreshSession('second');
    await answer(REFRESH, null, 400);
    await expect(late).resolves.toBe('The session has changed meanwhile');
    expect(store.user()?.member_id).toBe('member-ben');
    expect(events).toEqual([]);

    await answer(REFRESH, authAnswer({ member: member('member-ben'), refresh_token: 'third' }));
    await expect(next).resolves.toBe(false);
    expect(store.refreshToken()).toBe('third');
  });

  it('whose answer comes while the person signs in to another account does not bring the old one back', async () => {
    const { refresh, store, pass, answer } = start();
    const late = failure(refresh.refreshSession('first'));
    await pass();
    store.clearStorageValues();
    await answer(REFRESH, authAnswer());
    await expect(late).resolves.toBe('The session has changed meanwhile');
    expect(store.user()).toBeUndefined();
  });
});

describe('the refresh loop', () => {
  it.each([
    [299 + 45, 1],
    [302 + 45, 0],
  ])('with a token of %i s sends %i requests at its first tick', async (expiresInS, requests) => {
    const { refresh, pass, waiting } = start(tokenFor({ expiresInS }));
    refresh.initializeRefreshLoop();
    refresh.initializeRefreshLoop();
    await pass(45_000);
    expect(waiting(REFRESH)).toBe(requests);
    refresh.clearRefreshLoop();
  });
});

it('a token that has just come is good, however fast or slow the clock of the computer is', async () => {
  const { refresh, store, pass, answer, waiting } = start();
  for (const hoursAhead of [3, -3]) {
    const issuedAt = Date.now() / 1000 - hoursAhead * 3600;
    void refresh.refreshSession(store.refreshToken() ?? '');
    await pass();
    await answer(REFRESH, authAnswer({ session_token: tokenFor({ issuedAt }) }));
    await expect(refresh.ensureValidToken()).resolves.toBe(true);
    refresh.initializeRefreshLoop();
    await pass(54 * 60_000);
    expect(waiting(REFRESH)).toBe(0);
    refresh.clearRefreshLoop();
    await pass(7 * 60_000);
    expect(store.isTokenExpired()).toBe(true);
  }
});

describe('whoever needs a valid token', () => {
  it('has it at once, or after a refresh', async () => {
    const { refresh, store, pass, answer } = start();
    await expect(refresh.ensureValidToken()).resolves.toBe(true);

    store.hold({ sessionToken: tokenFor({ expiresInS: -1 }) });
    const renewed = refresh.ensureValidToken();
    await pass();
    await answer(REFRESH, authAnswer());
    await expect(renewed).resolves.toBe(true);
  });

  it('waits 10 s at most for an exchange', async () => {
    const { refresh, store, pass } = start(tokenFor({ expiresInS: -1 }));
    store.hold({ isExchangingSession: true });
    let answered: boolean | undefined;
    void refresh.ensureValidToken().then((answer) => (answered = answer));
    await pass(9990);
    expect(answered).toBeUndefined();
    await pass(10);
    expect(answered).toBe(false);
  });
});
