import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';

/** Stores ignore a return online that follows another one within this time. */
const PAUSE_MS = 2000;

/**
 * Sends `BackOnline` after a gap in the connection. Stores need it to learn what was posted during the gap,
 * so an event that they would ignore because it comes too early is sent later.
 */
export class CatchUp {
  private lastSentAt = -Infinity;
  private timer: ReturnType<typeof setTimeout> | undefined;

  /** Needs an injection context and is destroyed with it. */
  constructor(private readonly bus: ServiceBus) {
    bus
      .on('BackOnline')
      .pipe(takeUntilDestroyed())
      .subscribe(() => (this.lastSentAt = Date.now()));
  }

  /** Drops an event that is still to be sent, after a log-out for instance. */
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
