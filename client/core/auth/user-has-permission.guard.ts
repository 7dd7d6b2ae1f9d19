import { inject } from '@angular/core';
import { CanActivateFn, Router } from '@angular/router';

import { Permission } from '../records/permission';
import { AuthFacade } from './auth.facade';
import { settledSession } from './settled-session';

/**
 * Opens a route to whoever holds one of the permissions in its data. All guards of a route start together,
 * so this one waits for the rights by itself.
 */
export const userHasPermission: CanActivateFn = async ({ data }) => {
  const auth = inject(AuthFacade);
  const router = inject(Router);
  const wanted = (data['permissions'] ?? []) as readonly Permission[];

  await settledSession();
  return wanted.some((permission) => auth.hasPermission(permission)()) || router.parseUrl('/not-allowed');
};
