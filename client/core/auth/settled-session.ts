import { Injector, inject } from '@angular/core';

import { waitUntil } from '../utils/async/wait-until';
import { BrowserWindowService } from '../window/browser-window.service';
import { AuthFacade } from './auth.facade';

/** How long a page without a network waits for it. */
const MAX_OFFLINE_MS = 5000;

/**
 * Waits until it is known whether somebody is signed in and what they may do. A stored session may take its time:
 * a slow service is no reason to ask anybody for their password. Answers false where the network is missing.
 */
export async function settledSession(): Promise<boolean> {
  const auth = inject(AuthFacade);
  const { isOnline } = inject(BrowserWindowService);
  const injector = inject(Injector);
  const isSettled = () => isOnline() && (auth.isAuthenticated() || !auth.isResuming());
  while (!(await waitUntil(isSettled, MAX_OFFLINE_MS, injector))) {
    if (!isOnline()) {
      return false;
    }
  }
  return true;
}
