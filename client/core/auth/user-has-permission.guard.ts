import { inject } from '@angular/core';
import { CanActivateFn, Router } from '@angular/router';

import { Permission } from '../records/permission';
import { waitUntil } from '../utils/wait-until';
import { AuthFacade } from './auth.facade';
import { MAX_SESSION_WAIT_MS } from './is-user-authenticated.guard';

/**
 * Opens a route to whoever holds one of the permissions in its data. All guards of a route start together,
 * so this one waits for the rights by itself.
 */
export const userHasPermission: CanActivateFn = async ({ data }) => {
  const auth = inject(AuthFacade);
  const router = inject(Router);
  const wanted = (data['permissions'] ?? []) as readonly Permission[];

  await waitUntil(() => auth.permissions() !== undefined, MAX_SESSION_WAIT_MS);
  return wanted.some((permission) => auth.hasPermission(permission)()) || router.parseUrl('/not-allowed');
};
