import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';

/** Stores ignore a return online that follows another one within this time. */
const PAUSE_MS = 2000;

/**
 * Sends `BackOnline` after a gap in the connection. What was posted during the gap reaches nobody otherwise,
 * so an event that comes too early to be heard is sent later, never dropped.
 */
export class CatchUp {
  private lastSentAt = -Infinity;
  private timer: ReturnType<typeof setTimeout> | undefined;

  /** Made inside an injection context, and ends with it. */
  constructor(private readonly bus: ServiceBus) {
    bus
      .on('BackOnline')
      .pipe(takeUntilDestroyed())
      .subscribe(() => (this.lastSentAt = Date.now()));
  }

  /** There is nothing left to catch up with. */
  cancel(): void {
    clearTimeout(this.timer);
  }

  request(): void {
    this.cancel();
    const wait = this.lastSentAt + PAUSE_MS + 1 - Date.now();
    if (wait <= 0) {
      this.bus.publish('BackOnline');
    } else {
      this.timer = setTimeout(() => this.bus.publish('BackOnline'), wait);
    }
  }
}
