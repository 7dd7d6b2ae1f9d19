import { Injector, inject } from '@angular/core';

import { waitUntil } from '../utils/async/wait-until';
import { BrowserWindowService } from '../window/browser-window.service';
import { AuthFacade } from './auth.facade';

/** How long the first page waits for a network that is missing. */
const MAX_OFFLINE_MS = 5000;

/**
 * Waits until it is known whether somebody is signed in and what they may do. That may take long with a slow
 * service, but is no reason to ask for a password. Resolves to false when the network is missing.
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
