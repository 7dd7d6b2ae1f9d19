/*
 * Reads and writes the security policy and the identity providers of an org, one request per
 * method and without state. Everything works on the current org, except that the policy can also
 * be read for an org named by id.
 */
import { Service } from '@angular/core';

import { IdentityProvider, SecurityPolicy } from '@common/protocol/org-records';

import { AdminApi } from '../admin-api';
import { path } from '../path';

/** The REST client of how people may sign in to an org. */
@Service()
export class OrgSecurityApi extends AdminApi {
  /**
   * A missing or empty id means the current org; otherwise the id is encoded into the path.
   */
  getSecurityPolicy(orgId?: string): Promise<SecurityPolicy> {
    return this.get(orgId ? path`v1/orgs/${orgId}/securityPolicy` : 'v1/orgs/[org]/securityPolicy');
  }

  updateSecurityPolicy(policy: SecurityPolicy): Promise<SecurityPolicy> {
    return this.put('v1/orgs/[org]/securityPolicy', policy);
  }

  getIdentityProviders(): Promise<IdentityProvider[]> {
    return this.get('v1/orgs/[org]/identityProviders');
  }

  getIdentityProvider(id: string): Promise<IdentityProvider> {
    return this.get(path`v1/orgs/[org]/identityProviders/${id}`);
  }

  /**
   * The new provider has no id yet, and the result is a string or undefined.
   * updateIdentityProvider takes the complete record and finds its target by the id inside it.
   */
  createIdentityProvider(provider: Omit<IdentityProvider, 'id'>): Promise<string | undefined> {
    return this.post('v1/orgs/[org]/identityProviders', provider, { returnLocationHeader: true });
  }

  updateIdentityProvider(provider: IdentityProvider): Promise<IdentityProvider> {
    return this.put(path`v1/orgs/[org]/identityProviders/${provider.id}`, provider);
  }

  deleteIdentityProvider(id: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/identityProviders/${id}`);
  }
}
