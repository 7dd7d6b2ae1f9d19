/*
 * Runs `Returns` on a fake clock with a hand-set online signal, and counts the `BackOnline` events
 * on the bus.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { ServiceBus } from '../bus/service-bus';
import { BrowserWindowService } from '../window/browser-window.service';
import { Returns } from './returns';

it('lets the stores catch up once in 2 s, and again at once after the page was offline', () => {
  vi.useFakeTimers({ now: 1_000_000 });
  const isOnline = signal(true);
  TestBed.configureTestingModule({
    providers: [{ provide: BrowserWindowService, useValue: { isOnline } }],
  });
  const returns = TestBed.inject(Returns);
  let times = 0;
  const listening = TestBed.inject(ServiceBus)
    .on('BackOnline')
    .subscribe(() => times++);

  returns.ofNetwork();
  vi.advanceTimersByTime(1500);
  returns.ofNetwork();
  expect(times).toBe(1);

  // At 1500 ms this sets a timer for the remaining 501 ms, which the `ofNetwork` below cancels
  // when it tells at once.
  returns.ofConnection();
  isOnline.set(false);
  // Runs the effect that ends the pause; without it the signal would be true again before the
  // effect saw the gap.
  TestBed.tick();
  isOnline.set(true);
  returns.ofNetwork();
  expect(times).toBe(2);
  vi.advanceTimersByTime(5000);
  expect(times).toBe(2);
  listening.unsubscribe();
  vi.useRealTimers();
});
