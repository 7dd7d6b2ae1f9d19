import { Service } from '@angular/core';

import { AdminApi } from '@client/core/api/admin-api';
import { ExternalConnection } from '@client/core/records/org-records';

/** The REST client of the connections between the current org and others. */
@Service()
export class ConnectionsApi extends AdminApi {
  getExternalConnections(): Promise<ExternalConnection[]> {
    return this.get('v1/orgs/[org]/externalConnections');
  }

  getExternalConnectionsThatNeedAttention(): Promise<ExternalConnection[]> {
    return this.get('v1/orgs/[org]/externalConnections/needsAttention');
  }
}
