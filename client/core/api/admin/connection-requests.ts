import { ExternalConnection, Integration } from '../../records/org-records';
import { GroupRequests } from './group-requests';

/** The orgs and the apps that the current org is connected with. */
export abstract class ConnectionRequests extends GroupRequests {
  getExternalConnections(): Promise<ExternalConnection[]> {
    return this.get('v1/orgs/[org]/externalConnections');
  }

  getExternalConnectionsThatNeedAttention(): Promise<ExternalConnection[]> {
    return this.get('v1/orgs/[org]/externalConnections/needsAttention');
  }

  getIntegrations(): Promise<Integration[]> {
    return this.get('v1/orgs/[org]/integrations');
  }
}
