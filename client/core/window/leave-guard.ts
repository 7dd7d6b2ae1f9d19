import { Service, inject } from '@angular/core';

import { WindowToken } from '../environment/window-token';

/** Has the browser ask before the page closes while something that a person wrote is on its way. */
@Service()
export class LeaveGuard {
  private readonly window = inject(WindowToken);
  private waiting = 0;

  async during<Result>(work: Promise<Result>): Promise<Result> {
    // A page that always listens is never kept for the way back.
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
