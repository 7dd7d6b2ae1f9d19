import { Service } from '@angular/core';

import { Org } from '@common/protocol/people-records';

import { AdminApi } from './admin-api';
import { path } from './path';

/** The REST client of the orgs of the signed-in person. */
@Service()
export class OrgsApi extends AdminApi {
  getOrgs(): Promise<Org[]> {
    return this.get('v1/orgs');
  }

  getPrimaryOrgs(): Promise<Org[]> {
    return this.get('v1/orgs', { params: { excludeConnectedOrgs: true } });
  }

  /** The one that the session is in, unless another one is named. */
  getOrg(orgId?: string): Promise<Org> {
    return this.get(orgId ? path`v1/orgs/${orgId}` : 'v1/orgs/[org]');
  }

  updateOrg(org: Org): Promise<Org> {
    return this.put(path`v1/orgs/${org.id}`, org);
  }

  updateOrgLogo(orgId: string, imageData: string): Promise<unknown> {
    return this.post(path`v1/orgs/${orgId}/logo`, { imageData });
  }

  removeOrgLogo(orgId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/${orgId}/logo`);
  }

  completeOrgRegistration(orgId: string, orgName: string): Promise<unknown> {
    return this.post(path`v1/orgs/${orgId}/registration/complete`, { orgName });
  }
}
