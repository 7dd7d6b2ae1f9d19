/*
 * Tests `PopOutLink` as the main window runs it, with the real `CallStore` and a fake channel.
 * What the test puts into `messages$` arrives as if the call's own window had sent it, and `news`
 * hands out what was posted since it was last asked. The steps build on each other, so their order
 * matters.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { patchState } from '@ngrx/signals';
import { Subject } from 'rxjs';

import { ServiceBus } from '@client/core/bus/service-bus';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { LoggerService } from '@client/core/logging/logger.service';

import { Call } from '../port/call-port';
import { CallStore } from '../state/call-store';
import { SteeredCall } from '../state/steered-call';
import { CallPopOut } from './call-pop-out';
import { CallMessage, CallsBroadcastChannel } from './calls-broadcast-channel';
import { PopOutLink } from './pop-out-link';

function start() {
  const posted: CallMessage[] = [];
  const messages$ = new Subject<CallMessage>();
  const postMessage = (message: CallMessage) => void posted.push(message);
  const warn = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: CallsBroadcastChannel, useValue: { messages$, postMessage } },
      { provide: CallPopOut, useValue: { readyWindow: undefined, welcome: () => undefined } },
      { provide: ElectronServiceBus, useValue: {} },
      { provide: LoggerService, useValue: { warn, debug: vi.fn() } },
    ],
  });
  const { state } = TestBed.inject(CallStore);
  const selectedLayoutMode = signal('auto');
  const nothing = signal(undefined);
  // `visitors` has to be named, though it is undefined: otherwise the proxy would give the signal
  // `nothing`, and `visitors?.requests()` would fail on it. `updateLayout` writes to the very
  // signal that the link reads back.
  const known = { selectedLayoutMode, updateLayout: selectedLayoutMode.set, visitors: undefined };
  // Everything that the test doesn't name exists, and is empty.
  const calls = new Proxy({} as SteeredCall, {
    get: (_, name) => (name in known ? Reflect.get(known, name) : (Reflect.get(state, name) ?? nothing)),
  });
  // `connect` calls `effect` and `takeUntilDestroyed`, which need an injection context.
  TestBed.runInInjectionContext(() => TestBed.inject(PopOutLink).connect(calls));
  return { messages$, news: () => posted.splice(0), state, warn };
}

// No effects run in this test, as in a main window that is hidden.
it('tells the window of the call at once what has changed, and nothing else', () => {
  const { messages$, news, state, warn } = start();
  const bus = TestBed.inject(ServiceBus);
  // Dropped, as the call isn't popped out yet. It isn't kept for later either.
  bus.publish('ReceiveLowerHand', 'ben');
  patchState(state, { call: {} as Call });
  expect(news()).toEqual([]);

  // The first update after this only remembers the values. That is why the request below brings a
  // single message, the full state.
  patchState(state, { isPoppedOut: true });
  messages$.next({ type: 'request-call-info' });
  expect(news()).toMatchObject([{ type: 'receive-call-info', isMicrophoneMuted: true, layout: 'auto' }]);
  patchState(state, { isMicrophoneMuted: false });
  // The layout isn't in the store's state, so it is the update after each command that reports it.
  messages$.next({ type: 'layout-mode-changed', layoutMode: 'compact' });
  bus.publish('ReceiveLowerHand', 'ben');
  messages$.next({ type: 'from-another-version' });
  expect(news()).toEqual([
    { type: 'microphone-status-changed', isMuted: false },
    { type: 'layout-mode-changed', layoutMode: 'compact' },
    { type: 'receive-lower-hand', userId: 'ben' },
  ]);
  expect(warn).toHaveBeenCalledWith('Unknown call event type:', 'from-another-version');
});
