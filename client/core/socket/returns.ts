import { DestroyRef, Service, effect, inject } from '@angular/core';

import '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';
import { BrowserWindowService } from '../window/browser-window.service';

/** The network and the live connection return one shortly after the other. */
const PAUSE_MS = 2000;

/**
 * Sends `BackOnline`, upon which the stores read again what they may have missed. Nobody else sends it, so that the
 * network and the live connection don't both make them do so at the same moment.
 */
@Service()
export class Returns {
  private readonly bus = inject(ServiceBus);
  private lastToldAt = -Infinity;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    const { isOnline } = inject(BrowserWindowService);
    effect(() => {
      if (!isOnline()) {
        this.lastToldAt = -Infinity;
      }
    });
    inject(DestroyRef).onDestroy(() => this.cancel());
  }

  /** Tells of the network at once, unless the stores have just caught up. */
  ofNetwork(): void {
    if (this.pauseLeft() <= 0) {
      this.tell();
    }
  }

  /**
   * Tells of the live connection later rather than not at all: nothing else brings what was posted during the gap.
   */
  ofConnection(): void {
    this.cancel();
    const wait = this.pauseLeft();
    if (wait <= 0) {
      this.tell();
    } else {
      this.timer = setTimeout(() => this.tell(), wait);
    }
  }

  /** Drops what is still to be told, after a log-out for instance. */
  cancel(): void {
    clearTimeout(this.timer);
  }

  private pauseLeft(): number {
    return this.lastToldAt + PAUSE_MS + 1 - Date.now();
  }

  private tell(): void {
    this.cancel();
    this.lastToldAt = Date.now();
    this.bus.publish('BackOnline');
  }
}
