import { inject } from '@angular/core';
import { CanActivateFn, Router } from '@angular/router';

import { LoggerService } from '../logging/logger.service';
import { waitUntil } from '../utils/wait-until';
import { BrowserWindowService } from '../window/browser-window.service';
import { AuthFacade } from './auth.facade';

/** How long a page waits for a stored session to come back. */
export const MAX_SESSION_WAIT_MS = 5000;

/** Opens a route to whoever is signed in; others sign in first and come back to it. */
export const isUserAuthenticated: CanActivateFn = async (_route, { url }) => {
  const auth = inject(AuthFacade);
  const browserWindow = inject(BrowserWindowService);
  const router = inject(Router);
  const logger = inject(LoggerService);

  const isSettled = () =>
    browserWindow.isOnline() && (auth.isAuthenticated() || auth.hasTriedToRefreshToken());
  await waitUntil(isSettled, MAX_SESSION_WAIT_MS);
  if (auth.isAuthenticated()) {
    return true;
  }
  if (browserWindow.isOnline()) {
    logger.error('auth guard failed: ', url.split('?')[0]);
    return router.parseUrl(`/login?next_route=${encodeURIComponent(url)}`);
  }
  return router.parseUrl(`/offline?fromUrl=${encodeURIComponent(url)}`);
};
