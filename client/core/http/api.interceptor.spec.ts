import { HttpClient, HttpEventType } from '@angular/common/http';
import { Provider } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';

import { EmbeddedPage } from '../environment/embedded-page';
import { SessionStore } from '../session/session-store';
import { authAnswer, member, memberSession, startPage, tokenFor } from '../session/testing/session-harness';
import { whereAbsenceIsUsual } from './absence-context';
import { Senders } from './senders';
import { withVisitorToken } from './visitor-token-context';

const REFRESH = 'refreshTokens/exchange';
const ORG = '0b1f2f6e-6f3a-4d0e-9d0f-1c2b3a4d5e6f';

const ANN = member(undefined, { org_id: ORG });
const renewedSession = () => authAnswer({ member: ANN });

/** A page, signed in unless the test says otherwise. */
function start(isSignedIn = true, providers: readonly Provider[] = []) {
  const page = startPage('/', {}, providers);
  const client = TestBed.inject(HttpClient);
  const store = TestBed.inject(SessionStore);
  if (isSignedIn) {
    store.hold({
      session: memberSession(),
      user: ANN,
      sessionToken: tokenFor(),
      refreshToken: 'first',
    });
  }
  return {
    ...page,
    store,
    /** Sends a read. Resolves to the body, or to the status of a failure. */
    get: (url: string, options = {}) =>
      firstValueFrom(client.get<unknown>(url, options)).catch(({ status }: { status: number }) => status),
    post: (url: string, body: unknown = null) =>
      firstValueFrom(client.post<unknown>(url, body)).catch(({ status }: { status: number }) => status),
    /** Signs somebody else in on the same page. */
    signInBen: () =>
      store.hold({
        user: member('member-ben'),
        sessionToken: tokenFor({ personId: 'ben' }),
        refreshToken: 'b',
      }),
  };
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('apiInterceptor', () => {
  it('sends requests to the service, as the person in their org, past every cache', () => {
    const { get, http, store } = start();
    void get('api/v1/orgs/[org]/users/[user]');
    const { request } = http.expectOne(`/api/v1/orgs/${ORG}/users/user-of-member-ann`);
    expect(request.headers.get('Authorization')).toBe(`Bearer ${store.sessionToken()}`);
    expect(request.headers.get('Cache-Control')).toBe('no-cache');

    void get('api/rooms/7', { context: withVisitorToken('visitor') });
    expect(http.expectOne('/api/rooms/7').request.headers.get('Authorization')).toBe('Bearer visitor');

    void get('version.txt');
    expect(http.expectOne('version.txt').request.headers.keys()).toEqual([]);
  });

  it('tells the service which requests a page sends while nobody uses it', () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    const { get, http } = start();
    const isUnattended = () => {
      void get('api/a');
      return http.expectOne('/api/a').request.headers.has('X-Unattended');
    };
    const before = isUnattended();
    vi.setSystemTime(Date.now() + 61_000);
    const meanwhile = isUnattended();
    document.dispatchEvent(new Event('pointermove'));
    expect([before, meanwhile, isUnattended()]).toEqual([false, true, false]);
  });

  it('tells of an answer as an error, but not of something optional that is missing', async () => {
    const errors = vi.spyOn(console, 'error').mockReturnValue();
    const { get, answer } = start();
    const results = [get('api/a', { context: whereAbsenceIsUsual() }), get('api/b')];
    await answer('api/a', null, 404);
    expect(errors).not.toHaveBeenCalled();
    await answer('api/b', null, 404);
    expect(errors).toHaveBeenCalledOnce();
    await expect(Promise.all(results)).resolves.toEqual([404, 404]);
  });
});

describe('what one person has begun', () => {
  it('goes out later as theirs, in their org, though somebody else is signed in', () => {
    const { post, http, store, signInBen } = start();
    const asSender = TestBed.inject(Senders).fixed();
    const token = store.sessionToken();
    signInBen();
    void asSender(() => post('api/orgs/[org]/users/[user]/notes'));
    const { request } = http.expectOne(`/api/orgs/${ORG}/users/user-of-member-ann/notes`);
    expect(request.headers.get('Authorization')).toBe(`Bearer ${token}`);
    void post('api/mine/[user]');
    http.expectOne('/api/mine/user-of-member-ben');
  });

  it('is never repeated with the token of somebody else', async () => {
    const { post, answer, waiting, events, signInBen } = start();
    const failed = post('api/notes');
    signInBen();
    await answer('api/notes', null, 401);
    await expect(failed).resolves.toBe(401);
    expect(waiting('')).toBe(0);
    expect(events).toEqual([]);
  });
});

it('waits as long as something moves, and for records as long as their size allows', () => {
  const { get, post, http } = start();
  const form = new FormData();
  form.set('chunk', new Blob([new Uint8Array(5_000_000)]));
  const picture = { imageData: 'x'.repeat(5_000_000) };
  for (const [send, type, pause] of [
    [() => get('api/moves'), HttpEventType.DownloadProgress, 25_000],
    [() => post('api/moves', 'note'), HttpEventType.DownloadProgress, 25_000],
    [() => post('api/moves', picture), HttpEventType.DownloadProgress, 300_000],
    [() => post('api/moves', form), HttpEventType.UploadProgress, 500_000],
  ] as const) {
    void send();
    const transfer = http.expectOne('/api/moves');
    for (let loaded = 0; loaded < 3; loaded++) {
      transfer.event({ type, loaded });
      vi.advanceTimersByTime(pause);
    }
    expect(transfer.cancelled).toBe(false);
    vi.advanceTimersByTime(pause);
    expect(transfer.cancelled).toBe(true);
    // Reads are sent again by themselves.
    http.match('/api/moves');
  }
});

describe('a refused token', () => {
  it('is renewed once for all requests that meet it, though it looks good by the local clock', async () => {
    const { get, http, pass, answer, events } = start();
    const bodies = Promise.all([get('api/a'), get('api/b'), get('api/c')]);
    for (const path of ['api/a', 'api/b', 'api/c']) {
      http.expectOne(`/${path}`).flush(null, { status: 401, statusText: 'x' });
    }
    await pass();
    const renewed = renewedSession();
    await answer(REFRESH, renewed);
    for (const path of ['api/a', 'api/b', 'api/c']) {
      const again = http.expectOne(`/${path}`);
      expect(again.request.headers.get('Authorization')).toBe(`Bearer ${renewed.session_token}`);
      again.flush(path);
    }
    await expect(bodies).resolves.toEqual(['api/a', 'api/b', 'api/c']);
    expect(events).toEqual([]);
  });

  it('costs nothing when another one has taken its place meanwhile', async () => {
    const { get, store, pass, answer, waiting, events } = start();
    const first = get('api/first');
    const slow = get('api/slow');
    await answer('api/first', null, 401);
    await answer(REFRESH, renewedSession());
    await answer('api/first', 'first');
    await expect(first).resolves.toBe('first');

    await answer('api/slow', null, 401);
    await pass();
    expect(waiting(REFRESH)).toBe(0);
    await answer('api/slow', 'slow');
    await expect(slow).resolves.toBe('slow');
    expect(store.isEmpty()).toBe(false);
    expect(events).toEqual([]);
  });

  it('ends the session when a fresh one is refused too, at once or within 5 s', async () => {
    for (const isSecondRequest of [false, true]) {
      TestBed.resetTestingModule();
      const { get, answer, events } = start();
      const failed = get('api/a');
      await answer('api/a', null, 401);
      await answer(REFRESH, renewedSession());
      if (isSecondRequest) {
        await answer('api/a', 'a');
        void get('api/b');
        await answer('api/b', null, 401);
      } else {
        await answer('api/a', null, 401);
        await expect(failed).resolves.toBe(401);
      }
      expect(events).toEqual(['Logout', 'ResetData']);
    }
  });

  it('leaves the session standing while only the network keeps it from being renewed', async () => {
    const { get, answer, events, store } = start();
    const failed = get('api/a');
    await answer('api/a', null, 401);
    await answer(REFRESH, null, 503);
    await expect(failed).resolves.toBe(401);
    expect(store.isEmpty()).toBe(false);
    expect(events).toEqual([]);
  });

  it('of an embedded page needs a new sign-in, unless it has only expired', async () => {
    const { get, answer, waiting, store } = start(true, [{ provide: EmbeddedPage, useValue: true }]);
    store.hold({ sessionToken: tokenFor({ expiresInS: -60 }) });
    const renewed = get('api/a');
    await answer('api/a', null, 401);
    await answer(REFRESH, renewedSession());
    await answer('api/a', 'a');
    await expect(renewed).resolves.toBe('a');
    expect(store.embedAuthError()).toBe(false);

    const refused = get('api/b');
    await answer('api/b', null, 401);
    await expect(refused).resolves.toBe(401);
    expect([store.embedAuthError(), waiting(REFRESH)]).toEqual([true, 0]);
  });

  it('of nobody, or of a link in a mail, is only passed on', async () => {
    const { get, answer, waiting, events } = start();
    const link = get('adminapi/v1/stytch/magic_links/authenticate');
    await answer('magic_links', null, 401);
    await expect(link).resolves.toBe(401);

    TestBed.resetTestingModule();
    const visitor = start(false);
    const anonymous = visitor.get('api/a');
    await visitor.answer('api/a', null, 401);
    await expect(anonymous).resolves.toBe(401);
    expect(waiting(REFRESH) + visitor.waiting(REFRESH)).toBe(0);
    expect([...events, ...visitor.events]).toEqual([]);
  });
});
