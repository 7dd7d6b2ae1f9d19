/*
 * Drives the real `WebSocketService` through bus events, signals and window events, while
 * `FakeSocket` plays the service's side and a fake clock moves the timers. A test calls `start`,
 * then `signIn`, which returns the newest socket, and opens or loses that socket by hand. `pass`
 * moves time on, runs effects and answers or fails the polls that ask whether the service is back.
 * The names of connection events gather in `heard`, which `takeHeard` empties, so that an
 * assertion sees only what came since the last call.
 */
import { Location } from '@angular/common';
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AuthFacade } from '../auth/auth.facade';
import { ServiceBus } from '../bus/service-bus';
import { ElectronServiceBus } from '../desktop-bridge/electron-service-bus';
import { environment } from '../environment/environment';
import { WindowToken } from '../environment/window-token';
import { LocationConfigService } from '../location/location-config.service';
import { LoggerService } from '../logging/logger.service';
import { RouterStore } from '../router-state/router.store';
import { JwtUtils } from '../utils/web/jwt-utils';
import { BrowserWindowService } from '../window/browser-window.service';
import { Returns } from './returns';
import { FakeSocket } from './testing/fake-socket';
import { WebSocketService } from './web-socket.service';

const HOUR_S = 3600;

function tokenFor(name: string, secondsLeft = HOUR_S): string {
  // `exp` is in seconds, as in any JWT, and counts from the fake clock, so a token runs out when a
  // test passes enough time. The padding is cut off below because JWT parts carry none.
  const payload = btoa(JSON.stringify({ name, exp: Date.now() / 1000 + secondsLeft }));
  return `h.${payload.replaceAll('=', '')}.s`;
}

describe('WebSocketService', () => {
  const heard: string[] = [];
  const sessionToken = signal<string | undefined>(undefined);
  const embedAuthError = signal(false);
  // Succeeds without setting a new token; a test that needs a renewed one replaces it for one
  // call.
  const verifyToken = vi.fn(() => Promise.resolve(true));
  const desktop = { isElectronApp: false, isLocked: signal(false), isSuspended: signal(false) };
  const routeData = signal<Record<string, unknown>>({});
  let bus: ServiceBus;
  let service: WebSocketService;
  let http: HttpTestingController;

  function start({ path = '/channels/1', isProduction = true } = {}) {
    const log = () => undefined;
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: WindowToken, useValue: window },
        { provide: environment, useValue: { isProduction } },
        { provide: Location, useValue: { path: () => path } },
        { provide: LocationConfigService, useValue: { socketUrl: 'wss://chat.example' } },
        { provide: LoggerService, useValue: { debug: log, warn: log, error: log } },
        { provide: ElectronServiceBus, useValue: desktop },
        { provide: RouterStore, useValue: { state: { data: routeData } } },
        {
          provide: AuthFacade,
          useValue: {
            sessionToken,
            embedAuthError,
            isTokenExpired: () => JwtUtils.isExpired(sessionToken()),
            verifyToken,
            currentOrgId: () => 'org',
            currentUserId: () => 'me',
          },
        },
      ],
    });
    service = TestBed.inject(WebSocketService);
    bus = TestBed.inject(ServiceBus);
    http = TestBed.inject(HttpTestingController);
    TestBed.inject(BrowserWindowService).registerApiUrl('https://chat.example/');
    service.init();
    // Runs the effects a first time before any sign-in. Nothing is wanted yet, so being online
    // opens no socket.
    TestBed.tick();
  }

  function signIn(token = tokenFor('first')): FakeSocket {
    // Comes before the event, because `connect` reads the token as soon as the event is published.
    // If the service opens no socket, the result is an earlier one.
    sessionToken.set(token);
    bus.publish('TokenReceived', '/');
    return FakeSocket.newest;
  }

  /** Time passes while the service answers the pings of the newest socket, or doesn't. */
  async function pass(milliseconds: number, { answersPolls = false } = {}) {
    // Goes in steps of at most 100 ms, so that effects run and polls are settled soon after they
    // arise, not just at the end. `pass(250)` takes steps of 100, 100 and 50.
    for (let step = 0; step < milliseconds; step += 100) {
      await vi.advanceTimersByTimeAsync(Math.min(100, milliseconds - step));
      TestBed.tick();
      for (const poll of http.match('api/deployment')) {
        if (answersPolls) {
          poll.flush({ status: 'ok' });
        } else {
          poll.error(new ProgressEvent('error'));
        }
      }
    }
  }

  const takeHeard = () => heard.splice(0);

  beforeAll(() => {
    for (const name of ['SocketConnected', 'FirstSocketConnected', 'SocketError', 'BackOnline'] as const) {
      // Subscribes once for the whole suite, so that each event is noted once. The assertions
      // count on this separate instance hearing what the injected bus publishes.
      new ServiceBus().on(name).subscribe(() => heard.push(name));
    }
  });

  beforeEach(() => {
    vi.useFakeTimers();
    // Replaces the constants as well as the constructor, so `WebSocket.OPEN` is that of
    // `FakeSocket` during a test.
    vi.stubGlobal('WebSocket', FakeSocket);
    FakeSocket.all = [];
    sessionToken.set(undefined);
    routeData.set({});
    embedAuthError.set(false);
    takeHeard();
  });

  afterEach(() => {
    // Comes first, so that the service clears its timers and closes its sockets while the fakes
    // are still in place.
    TestBed.resetTestingModule();
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  it('publishes a burst together and in order', async () => {
    start();
    const socket = signIn();
    socket.open();
    const numbers: unknown[] = [];
    bus.on('MessageReceived').subscribe(({ number }) => numbers.push(number));
    [1, 2, 3].forEach((number) => socket.receive({ type: 'Post', number }));
    // The first message has only set the 16 ms timer of the frame buffer; all three wait for it.
    expect(numbers).toEqual([]);
    await pass(16);
    expect(numbers).toEqual([1, 2, 3]);
  });

  it('leaves the service alone when an embedded page has lost its session, until the next sign-in', async () => {
    start();
    signIn().open();
    embedAuthError.set(true);
    await pass(60_000, { answersPolls: true });
    expect([FakeSocket.all.length, FakeSocket.newest.readyState]).toEqual([1, WebSocket.CLOSED]);
    // The error still stands at this sign-in. The effect runs only when the signal changes, so it
    // doesn't end the new session, and the change to false does nothing.
    const next = signIn(tokenFor('next'));
    embedAuthError.set(false);
    next.open();
    await pass(1000);
    expect(next.readyState).toBe(WebSocket.OPEN);
  });

  it('connects once a token, before the rights are known, and lets a new connection take over without a gap', async () => {
    start();
    sessionToken.set(tokenFor('first'));
    bus.publish('SessionAccepted');
    const first = FakeSocket.newest;
    // The socket is still connecting, but it is alive and has the same token, so `connect` leaves
    // it alone. The same holds once it is open.
    bus.publish('TokenReceived', '/');
    first.open();
    bus.publish('TokenReceived', '/');
    expect(FakeSocket.all).toHaveLength(1);

    const posts: unknown[] = [];
    bus.on('MessageReceived').subscribe(({ uuid }) => posts.push(uuid));
    const second = signIn(tokenFor('second'));
    expect(first.closedWith).toBeUndefined();
    second.open();
    // `shutDown` replaces `onclose` and `onerror` but not `onmessage`, so the old socket still
    // delivers. The frame buffer drops the second message with the same `uuid`.
    [first, second].forEach((socket) => socket.receive({ type: 'Post', uuid: 'once' }));
    await pass(100);
    expect(posts).toEqual(['once']);
    expect(first.closedWith).toEqual([1000, 'Client shutting down']);
    expect(takeHeard()).toEqual(['SocketConnected', 'FirstSocketConnected', 'SocketConnected']);
  });

  it('reconnects after 1, 2, 4 … 30 s, ten times, then waits for the service to answer', async () => {
    start();
    signIn().open();
    FakeSocket.newest.lose();
    const delays: number[] = [];
    for (let attempt = 0; attempt < 10; attempt++) {
      const known = FakeSocket.all.length;
      let waited = 0;
      // The limit of 40 s lies above the longest delay of 30 s and ends the loop if no socket
      // comes.
      for (; FakeSocket.all.length === known && waited < 40_000; waited += 100) {
        await pass(100);
      }
      delays.push(Math.round(waited / 1000));
      FakeSocket.newest.lose();
    }
    // The sixth delay would be 1000 * 2 ** 5 = 32 s and is capped at 30 s.
    expect(delays).toEqual([1, 2, 4, 8, 16, 30, 30, 30, 30, 30]);
    await pass(60_000);
    // The first socket and ten retries. The polls have failed so far, so no health check has set
    // the attempts back to 0.
    expect(FakeSocket.all).toHaveLength(11);
    expect(service.hasSocketConnection()).toBe(false);

    await pass(7000, { answersPolls: true });
    takeHeard();
    FakeSocket.newest.open();
    expect(takeHeard()).toEqual(['SocketConnected', 'BackOnline']);
    expect(service.hasSocketConnection()).toBe(true);
  });

  it('sends a second BackOnline within 2 s later, and never drops it', async () => {
    start();
    signIn().open();
    FakeSocket.newest.lose();
    await pass(1000);
    TestBed.inject(Returns).ofNetwork();
    await pass(500);
    takeHeard();
    // `BackOnline` was told 500 ms ago, so the next one waits 2001 - 500 = 1501 ms: not yet there
    // after 1400 ms, but after 1600 ms.
    FakeSocket.newest.open();
    await pass(1400);
    expect(takeHeard()).toEqual(['SocketConnected']);
    await pass(200);
    expect(takeHeard()).toEqual(['BackOnline']);
  });

  it('finds out that an open socket is dead, and refreshes softly', async () => {
    start();
    const dead = signIn();
    dead.open();
    await pass(1000);
    window.dispatchEvent(new Event('focus'));
    // The ping sent on opening took id 0, so the one upon the focus has 1.
    expect(dead.sent.at(-1)).toEqual({
      type: 'ping',
      isActive: true,
      source: 'Browser',
      id: 1,
      orgId: 'org',
      userId: 'me',
    });
    dead.receive({ type: 'pong' });
    // Longer than the 5 s allowed for an answer; the pong has cleared that timer.
    await pass(6000);
    expect(FakeSocket.all).toHaveLength(1);

    window.dispatchEvent(new Event('focus'));
    await pass(6500);
    expect(dead.closedWith).toEqual([1000, 'Client shutting down']);
    // A soft refresh doesn't show the connection as lost, since `markDisconnected` does nothing
    // meanwhile.
    expect(service.hasSocketConnection()).toBe(true);
    takeHeard();
    FakeSocket.newest.open();
    expect(takeHeard()).toEqual(['SocketConnected', 'BackOnline']);
  });

  it('comes back with a network that went away while an answer was awaited', async () => {
    start();
    const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(true);
    const turnNetwork = (isOn: boolean) => {
      network.mockReturnValue(isOn);
      window.dispatchEvent(new Event(isOn ? 'online' : 'offline'));
    };
    signIn().open();
    await pass(1000);
    window.dispatchEvent(new Event('focus'));
    await pass(1000);
    // Drops the current socket, so the answer timer, due 5 s after the focus, no longer finds the
    // socket it asked and starts no refresh.
    turnNetwork(false);
    await pass(10_000);
    expect(service.hasSocketConnection()).toBe(false);
    turnNetwork(true);
    await pass(3500);
    expect(FakeSocket.all).toHaveLength(2);
    network.mockRestore();
  });

  it('comes back where the browser knows no network, once the service answers', async () => {
    const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    start();
    // `connect` doesn't ask whether there is a network, so the first socket is opened all the
    // same.
    signIn().open();
    FakeSocket.newest.lose();
    await pass(7000, { answersPolls: true });
    expect(FakeSocket.all).toHaveLength(2);
    network.mockRestore();
  });

  it('finds that out also while somebody sits before the page and waits', async () => {
    start();
    const dead = signIn();
    dead.open();
    // The check at 30 s finds a frame 1 s old and just pings. At 60 s the frame is 31 s old, so an
    // answer is due by 65 s; the pong at 61 s brings it.
    await pass(29_000);
    dead.receive({ type: 'pong' });
    await pass(32_000);
    dead.receive({ type: 'pong' });
    await pass(28_000);
    expect(FakeSocket.all).toHaveLength(1);
    // At 90 s the last frame is 29 s old, which is still fine. At 120 s it is 59 s old, and with
    // no answer by 125 s the socket is given up.
    await pass(38_000);
    expect(dead.closedWith).toBeDefined();
    takeHeard();
    FakeSocket.newest.open();
    expect(takeHeard()).toEqual(['SocketConnected', 'BackOnline']);
  });

  it('takes a replaced connection that had fallen silent for a gap', async () => {
    start();
    signIn().open();
    // Exceeds the 90 s of `SILENCE_MS`, so even a previous socket that still reports itself open
    // wouldn't count as having missed nothing.
    await pass(100_000);
    takeHeard();
    signIn(tokenFor('second')).open();
    expect(takeHeard()).toEqual(['SocketConnected', 'BackOnline']);
  });

  it('renews an expired token before it connects again', async () => {
    start();
    const old = signIn(tokenFor('old', 10));
    old.open();
    await pass(20_000);
    verifyToken.mockImplementationOnce(async () => {
      // The service reads the token again after the await. Were it still expired, the page would
      // be refreshed instead.
      sessionToken.set(tokenFor('fresh'));
      return true;
    });
    window.dispatchEvent(new Event('focus'));
    await pass(100);
    expect(FakeSocket.newest.url).toContain(sessionToken());
    takeHeard();
    FakeSocket.newest.open();
    // The old socket was dropped before the new one was created, so there is no previous
    // connection to bridge the gap.
    expect(takeHeard()).toEqual(['SocketConnected', 'BackOnline']);
  });

  it('comes up after a first connection that failed, once the service answers', async () => {
    start();
    // A socket that never opened leaves `shouldBeConnected` false, so no retry is timed and only
    // an answered poll helps.
    signIn().lose();
    await pass(4000);
    expect(FakeSocket.all).toHaveLength(1);
    await pass(5000, { answersPolls: true });
    expect(FakeSocket.all).toHaveLength(2);
  });

  it('has no connection while the machine is locked', async () => {
    start();
    const socket = signIn();
    socket.open();
    takeHeard();
    desktop.isLocked.set(true);
    await pass(100);
    expect(socket.closedWith).toBeDefined();
    bus.publish('TokenReceived', '/');
    expect(FakeSocket.all).toHaveLength(1);

    desktop.isLocked.set(false);
    await pass(1500);
    expect(FakeSocket.all).toHaveLength(2);
    // `shutDown` takes the place of the `onclose` handler, so a deliberate close publishes no
    // `SocketError`.
    expect(takeHeard()).toEqual([]);
  });

  it('ends with the session', async () => {
    start();
    signIn().open();
    FakeSocket.newest.lose();
    await pass(1000);
    TestBed.inject(Returns).ofNetwork();
    const socket = FakeSocket.newest;
    // The network was told of at this same moment, so a `BackOnline` is now pending for 2001 ms
    // later. The log-out has to cancel it.
    socket.open();
    takeHeard();
    sessionToken.set(undefined);
    bus.publish('Logout');
    window.dispatchEvent(new Event('offline'));
    await pass(100);
    window.dispatchEvent(new Event('online'));
    await pass(40_000, { answersPolls: true });
    expect(socket.closedWith).toBeDefined();
    expect(FakeSocket.all).toHaveLength(2);
    // Without a session the offline event doesn't mark the connection as lost.
    expect(service.hasSocketConnection()).toBe(true);
    expect(takeHeard()).toEqual([]);
  });

  it('starts anew for another org: nothing of the former one arrives, and nothing was missed', async () => {
    start();
    const socket = signIn();
    socket.open();
    const types: string[] = [];
    bus.on('MessageReceived').subscribe(({ type }) => types.push(type));
    // Still waits in the frame buffer when `ResetData` clears it.
    socket.receive({ type: 'Post' });
    bus.publish('ResetData');
    expect(socket.closedWith).toBeDefined();
    takeHeard();
    signIn(tokenFor('other org')).open();
    // Longer than the pause of 2 s, so a delayed `BackOnline` would show up too.
    await pass(3000);
    expect(takeHeard()).toEqual(['SocketConnected', 'FirstSocketConnected']);
    expect(types).toEqual([]);
  });

  it('comes back by itself when a switch of orgs comes to nothing', async () => {
    start();
    signIn().open();
    bus.publish('ResetData');
    // The session is still wanted after `ResetData`, so the service polls, and the answer leads to
    // a new socket.
    await pass(7000, { answersPolls: true });
    expect(FakeSocket.all).toHaveLength(2);
    FakeSocket.newest.open();
    await pass(20_000, { answersPolls: true });
    expect(FakeSocket.all).toHaveLength(2);
  });

  it('lets a test take the service’s place, but never in production', () => {
    start();
    signIn('e2e_token');
    expect(FakeSocket.all).toHaveLength(1);
    TestBed.resetTestingModule();

    start({ isProduction: false });
    signIn('e2e_token');
    // Still the one from the production run: the test connection takes the place of a socket.
    expect(FakeSocket.all).toHaveLength(1);
    const types: string[] = [];
    bus.on('MessageReceived').subscribe(({ type }) => types.push(type));
    window.mockWebSocket?.message('{"type":"Post"}');
    // Needs no time to pass, since the test connection publishes without the frame buffer.
    expect(types).toEqual(['Post']);
  });
});
