import { CollectionState, newCollection } from '@client/core/facade/collection-state';
import { IntegrationConnections } from '@client/core/records/integration-records';
import { ExternalConnection, Integration, SecurityPolicy } from '@client/core/records/org-records';
import { Org } from '@client/core/records/people-records';

/** What is known of the person's orgs, and of the current one beside its people. */
export interface OrgsState {
  readonly orgs: CollectionState<Org>;
  readonly externalConnections: CollectionState<ExternalConnection>;
  readonly integrations: CollectionState<Integration>;
  readonly myIntegrationConnections: readonly IntegrationConnections[];
  /** By the id of the org. */
  readonly securityPolicies: ReadonlyMap<string, SecurityPolicy>;
}

export const initialOrgsState: OrgsState = {
  orgs: newCollection(),
  externalConnections: newCollection(),
  integrations: newCollection(),
  myIntegrationConnections: [],
  securityPolicies: new Map(),
};
