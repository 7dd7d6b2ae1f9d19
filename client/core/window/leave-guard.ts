import { Service, inject } from '@angular/core';

import { WindowToken } from '../environment/window-token';

/** Lets the browser ask before the page closes while something that a person wrote is still being sent. */
@Service()
export class LeaveGuard {
  private readonly window = inject(WindowToken);
  private waiting = 0;

  async during<Result>(work: Promise<Result>): Promise<Result> {
    // The listener exists only while needed: with it browsers don't keep the page for the "back" button.
    if (this.waiting++ === 0) {
      this.window.addEventListener('beforeunload', ask);
    }
    try {
      return await work;
    } finally {
      if (--this.waiting === 0) {
        this.window.removeEventListener('beforeunload', ask);
      }
    }
  }
}

const ask = (event: Event) => event.preventDefault();
