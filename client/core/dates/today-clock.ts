import { DestroyRef, Service, computed, inject, signal } from '@angular/core';

import { DateUtils } from './date-utils';

/** Timers may fire a little early, so midnight is waited for with some slack. */
const SLACK_MS = 50;

/** The current day for all labels that depend on it. */
@Service()
export class TodayClock {
  private readonly startOfToday = signal(DateUtils.startOfDay(new Date()).getTime());
  private readonly dueness = signal(0);
  private timer: ReturnType<typeof setTimeout> | undefined;

  /** Today's midnight, local time. */
  readonly today = computed(() => new Date(this.startOfToday()));
  /** Changes whenever something may have become due. */
  readonly duenessTick = this.dueness.asReadonly();

  constructor() {
    this.waitForMidnight();
    // A machine that slept has missed timers.
    const wake = () => {
      if (document.visibilityState === 'visible') {
        this.turn();
        this.bumpDueness();
      }
    };
    document.addEventListener('visibilitychange', wake);
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.timer);
      document.removeEventListener('visibilitychange', wake);
    });
  }

  bumpDueness(): void {
    this.dueness.update((tick) => tick + 1);
  }

  private turn(): void {
    this.startOfToday.set(DateUtils.startOfDay(new Date()).getTime());
    this.waitForMidnight();
  }

  private waitForMidnight(): void {
    clearTimeout(this.timer);
    const midnight = DateUtils.addDays(DateUtils.startOfDay(new Date()), 1).getTime();
    this.timer = setTimeout(() => this.turn(), midnight - Date.now() + SLACK_MS);
  }
}
