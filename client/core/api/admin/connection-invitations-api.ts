import { Service } from '@angular/core';

import { AcceptExternalConnectionRequest } from '@common/protocol/connection-records';
import { ExternalConnection } from '@common/protocol/org-records';

import { AdminApi } from '../admin-api';
import { path } from '../path';

/** The REST client of invitations to connect that the invited person hasn't taken into one of their orgs yet. */
@Service()
export class ConnectionInvitationsApi extends AdminApi {
  getUnassociatedExternalConnections(): Promise<ExternalConnection[]> {
    return this.get('v1/externalConnections/unassociated');
  }

  getUnassociatedExternalConnection(id: string): Promise<ExternalConnection> {
    return this.get(path`v1/externalConnections/unassociated/${id}`);
  }

  /** Names the org that takes the invitation. */
  associateExternalConnection(id: string, externalOrgId: string): Promise<unknown> {
    return this.post(path`v1/externalConnections/unassociated/${id}/associate`, { externalOrgId });
  }

  acceptOrglessExternalConnection(id: string, settings: AcceptExternalConnectionRequest): Promise<unknown> {
    return this.post(path`v1/externalConnections/${id}/accept`, settings);
  }

  declineOrglessExternalConnection(id: string): Promise<unknown> {
    return this.post(path`v1/externalConnections/${id}/decline`, {});
  }
}
