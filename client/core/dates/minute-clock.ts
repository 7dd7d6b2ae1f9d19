import { DestroyRef, Service, inject, signal } from '@angular/core';

const MINUTE_MS = 60_000;
/** Timers may fire a little early, so the next minute is waited for with some slack. */
const SLACK_MS = 50;

/** The current time for everything on screen that changes by the minute. */
@Service()
export class MinuteClock {
  private readonly time = signal(new Date());
  readonly now = this.time.asReadonly();
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    this.waitForNextMinute();
    // A machine that slept has missed timers.
    const wake = () => {
      if (!document.hidden) {
        this.turn();
      }
    };
    document.addEventListener('visibilitychange', wake);
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.timer);
      document.removeEventListener('visibilitychange', wake);
    });
  }

  private turn(): void {
    this.time.set(new Date());
    this.waitForNextMinute();
  }

  private waitForNextMinute(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.turn(), MINUTE_MS - (Date.now() % MINUTE_MS) + SLACK_MS);
  }
}
