import { Service, signal } from '@angular/core';

import { turnClock } from './turn-clock';

const MINUTE_MS = 60_000;

/** The current time for everything on screen that changes by the minute. */
@Service()
export class MinuteClock {
  private readonly time = signal(new Date());
  readonly now = this.time.asReadonly();

  constructor() {
    turnClock(
      () => MINUTE_MS - (Date.now() % MINUTE_MS),
      () => this.time.set(new Date()),
    );
  }
}
