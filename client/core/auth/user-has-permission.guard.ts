import { inject } from '@angular/core';
import { CanActivateFn, Router } from '@angular/router';

import { Permission } from '@common/protocol/permission';

import { AuthFacade } from './auth.facade';
import { settledSession } from './settled-session';

/**
 * Opens a route to people who have one of the permissions in its data. It waits for the permissions itself,
 * because all guards of a route start at the same time.
 */
export const userHasPermission: CanActivateFn = async ({ data }) => {
  const auth = inject(AuthFacade);
  const router = inject(Router);
  const wanted = (data['permissions'] ?? []) as readonly Permission[];

  await settledSession();
  return wanted.some((permission) => auth.hasPermission(permission)()) || router.parseUrl('/not-allowed');
};
