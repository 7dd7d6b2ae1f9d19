import { CollectionState, newCollection } from '@client/core/facade/collection-state';
import { IntegrationConnections } from '@common/protocol/integration-records';
import { ExternalConnection, Integration, SecurityPolicy } from '@common/protocol/org-records';
import { Org } from '@common/protocol/people-records';

import { ConnectionStates } from './connections/connection-state';

/** What is known of the person's orgs, and of the current one beside its people. */
export interface OrgsState {
  readonly orgs: CollectionState<Org>;
  readonly externalConnections: CollectionState<ExternalConnection>;
  /** Proposals, people and the log of single connections, by the connections' ids. */
  readonly externalConnectionStates: ConnectionStates;
  readonly integrations: CollectionState<Integration>;
  readonly myIntegrationConnections: readonly IntegrationConnections[];
  /** How people sign in, by the org's id. */
  readonly securityPolicies: ReadonlyMap<string, SecurityPolicy>;
}

export const initialOrgsState: OrgsState = {
  orgs: newCollection(),
  externalConnections: newCollection(),
  externalConnectionStates: new Map(),
  integrations: newCollection(),
  myIntegrationConnections: [],
  securityPolicies: new Map(),
};
