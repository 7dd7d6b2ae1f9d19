import { Service, computed, signal } from '@angular/core';

import { DateUtils } from './date-utils';
import { turnClock } from './turn-clock';

/** The current day for all labels that depend on it. */
@Service()
export class TodayClock {
  private readonly startOfToday = signal(DateUtils.startOfDay(new Date()).getTime());
  private readonly dueness = signal(0);

  /** Today's midnight, local time. */
  readonly today = computed(() => new Date(this.startOfToday()));
  /** Changes whenever something may have become due. */
  readonly duenessTick = this.dueness.asReadonly();

  constructor() {
    const midnight = () => DateUtils.startOfDay(DateUtils.addDays(new Date(), 1)).getTime();
    turnClock(
      () => midnight() - Date.now(),
      (isBackInView) => {
        this.startOfToday.set(DateUtils.startOfDay(new Date()).getTime());
        if (isBackInView) {
          this.bumpDueness();
        }
      },
    );
  }

  bumpDueness(): void {
    this.dueness.update((tick) => tick + 1);
  }
}
