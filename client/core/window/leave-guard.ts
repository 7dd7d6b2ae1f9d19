import { DestroyRef, Service, inject } from '@angular/core';

import { WindowToken } from '../environment/window-token';

/**
 * Knows while something that a person wrote is still being sent. The browser then asks before the page closes, and a
 * log-out waits.
 */
@Service()
export class LeaveGuard {
  private readonly window = inject(WindowToken);
  private readonly works = new Set<Promise<unknown>>();

  constructor() {
    inject(DestroyRef).onDestroy(() => this.window.removeEventListener('beforeunload', ask));
  }

  async during<Result>(work: Promise<Result>): Promise<Result> {
    // The listener exists only while needed: with it browsers don't keep the page for the "back" button.
    if (this.works.size === 0) {
      this.window.addEventListener('beforeunload', ask);
    }
    this.works.add(work);
    try {
      return await work;
    } finally {
      this.works.delete(work);
      if (this.works.size === 0) {
        this.window.removeEventListener('beforeunload', ask);
      }
    }
  }

  /** Resolves once all is sent, or after this time. */
  async allSent(patienceMs: number): Promise<void> {
    const deadline = Date.now() + patienceMs;
    while (this.works.size > 0 && Date.now() < deadline) {
      const timeout = new Promise((resolve) => setTimeout(resolve, deadline - Date.now()));
      await Promise.race([Promise.allSettled(this.works), timeout]);
    }
  }
}

const ask = (event: Event) => event.preventDefault();
