import { inject } from '@angular/core';

import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ListedDestination } from '@client/shell/shell-places';

import { invitedOrgOf } from './invited-org';

/** The active connections, for the go-to switcher. */
export function connectionDestinations(): readonly ListedDestination[] {
  const orgs = inject(OrgsFacade);
  return orgs
    .externalConnections()
    .filter(({ connectionStatus }) => connectionStatus === 'Active')
    .map((connection) => ({
      id: connection.id,
      ...invitedOrgOf(connection),
      detail: connection.org.name,
      description: 'Go to Connection details',
      run: () => orgs.connections.openExternalConnection(connection.id),
    }));
}
