import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';

import { CallLink } from '@common/desktop/deep-links';

import { AuthFacade } from '../auth/auth.facade';
import { ServiceBus } from '../bus/service-bus';
import { LoggerService } from '../logging/logger.service';
import { DeepLinkService } from './deep-link.service';
import { ElectronServiceBus } from './electron-service-bus';

const RECORD = 'halvio-ui-pending-deep-link';

function load({ isSignedIn = false } = {}) {
  TestBed.resetTestingModule();
  const isAuthenticated = signal(isSignedIn);
  const deepLink = signal<CallLink | undefined>(undefined);
  const navigate = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthFacade, useValue: { isAuthenticated } },
      {
        provide: ElectronServiceBus,
        useValue: { isElectronApp: true, deepLink, clearDeepLink: () => deepLink.set(undefined) },
      },
      { provide: LoggerService, useValue: { debug: () => undefined } },
      { provide: Router, useValue: { navigate } },
    ],
  });
  TestBed.runInInjectionContext(() => TestBed.inject(DeepLinkService).init());
  const bus = TestBed.inject(ServiceBus);
  return {
    rooms: () => navigate.mock.calls.map(([, { queryParams }]) => queryParams.callRoom as string),
    open: (roomId: string) => {
      deepLink.set({ kind: 'Call', roomId });
      TestBed.tick();
    },
    signIn: () => {
      isAuthenticated.set(true);
      bus.publish('TokenReceived', '/');
      vi.advanceTimersByTime(0);
    },
    logOut: () => bus.publish('Logout'),
  };
}

describe('DeepLinkService', () => {
  beforeEach(() => {
    vi.useFakeTimers();
    sessionStorage.clear();
  });
  afterEach(() => vi.useRealTimers());

  it('leads to a call at once, or when somebody has signed in: to the last one, once', () => {
    const signedIn = load({ isSignedIn: true });
    signedIn.open('a');
    expect(signedIn.rooms()).toEqual(['a']);

    const { open, signIn, rooms } = load();
    open('b');
    open('c');
    expect(rooms()).toEqual([]);
    signIn();
    signIn();
    expect(rooms()).toEqual(['c']);
    expect(sessionStorage.getItem(RECORD)).toBeNull();
  });

  it('keeps a link over a reload for ten minutes, and no longer than the session', () => {
    load().open('a');
    vi.advanceTimersByTime(599_999);
    expect(load({ isSignedIn: true }).rooms()).toEqual(['a']);

    load().open('b');
    vi.advanceTimersByTime(600_000);
    expect(load({ isSignedIn: true }).rooms()).toEqual([]);

    const left = load();
    left.open('c');
    left.logOut();
    expect(load({ isSignedIn: true }).rooms()).toEqual([]);
  });

  it.each(['{"link":', '{"link":{"kind":"Authenticate","query":"a"},"expiresAt":9e15}'])(
    'throws away what it cannot read: %s',
    (record) => {
      sessionStorage.setItem(RECORD, record);
      expect(load({ isSignedIn: true }).rooms()).toEqual([]);
      expect(sessionStorage.getItem(RECORD)).toBeNull();
    },
  );
});
