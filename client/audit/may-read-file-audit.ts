import { Signal, computed, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { Permission } from '@common/protocol/permission';

/** Whether the person can read what happened to files. */
export function mayReadFileAudit(): Signal<boolean> {
  const hasLibrary = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableFileLibrary);
  const mayRead = inject(AuthFacade).hasPermission(Permission.ReadFileAuditLog);
  return computed(() => hasLibrary() && mayRead());
}
