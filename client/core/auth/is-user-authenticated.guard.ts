import { inject } from '@angular/core';
import { CanActivateFn, Router } from '@angular/router';

import { LoggerService } from '../logging/logger.service';
import { AuthFacade } from './auth.facade';
import { settledSession } from './settled-session';

/** Opens a route to whoever is signed in; others sign in first and come back to it. */
export const isUserAuthenticated: CanActivateFn = async (_route, { url }) => {
  const auth = inject(AuthFacade);
  const router = inject(Router);
  const logger = inject(LoggerService);

  const hasNetwork = await settledSession();
  if (auth.isAuthenticated()) {
    return true;
  }
  if (!hasNetwork) {
    return router.parseUrl(`/offline?fromUrl=${encodeURIComponent(url)}`);
  }
  if (auth.hasUnknownRights()) {
    return router.parseUrl('/auth-error');
  }
  logger.error('auth guard failed: ', url.split('?')[0]);
  return router.parseUrl(`/login?next_route=${encodeURIComponent(url)}`);
};
