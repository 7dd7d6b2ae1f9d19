/*
 * Sends the requests for accounts, orgs, sign-in rules and personal settings, on top of those it
 * inherits. Most paths address the current org through the literal [org]; a few take an org id,
 * and the personal ones name no org. The orgPath helper makes the choice where the id is optional.
 * Nothing is cached, so a caller that needs the new state after a write uses the answer or reads
 * again.
 */
import { Service } from '@angular/core';

import { IdentityProvider, SecurityPolicy } from '../../records/org-records';
import { Org, PersonSettings } from '../../records/people-records';
import { path } from '../path';
import { EmojiRequests } from './emoji-requests';

/** The org that the session is in, unless another one is named. */
const orgPath = (orgId: string | undefined) => (orgId ? path`v1/orgs/${orgId}` : 'v1/orgs/[org]');

/** The REST client of accounts and administration. Sign-in and people lie in the classes below it. */
@Service()
export class HalvioAdminApiService extends EmojiRequests {
  /**
   * The base classes take the API prefix from here, which is why the paths in this class start at
   * v1 and not at adminapi.
   */
  constructor() {
    super('adminapi', 1);
  }

  createAccount(ownerEmail: string, loginRedirectUrl: string): Promise<unknown> {
    return this.post('v1/orgs', { ownerEmail, loginRedirectUrl });
  }

  completeOrgRegistration(orgId: string, orgName: string): Promise<unknown> {
    return this.post(path`v1/orgs/${orgId}/registration/complete`, { orgName });
  }

  getOrgs(): Promise<Org[]> {
    return this.get('v1/orgs');
  }

  /**
   * Same address as getOrgs; the query excludeConnectedOrgs=true is what narrows the list.
   */
  getPrimaryOrgs(): Promise<Org[]> {
    return this.get('v1/orgs', { params: { excludeConnectedOrgs: true } });
  }

  /**
   * Without an id this reads v1/orgs/[org]; with the id a/b it reads v1/orgs/a%2Fb. An empty id
   * counts as none and also leads to the current org.
   */
  getOrg(orgId?: string): Promise<Org> {
    return this.get(orgPath(orgId));
  }

  /**
   * The target comes from the record itself, so changing org.id changes which org is written.
   */
  updateOrg(org: Org): Promise<Org> {
    return this.put(orgPath(org.id), org);
  }

  updateOrgLogo(orgId: string, imageData: string): Promise<unknown> {
    return this.post(path`v1/orgs/${orgId}/logo`, { imageData });
  }

  removeOrgLogo(orgId: string): Promise<unknown> {
    return this.delete(path`v1/orgs/${orgId}/logo`);
  }

  getSecurityPolicy(orgId?: string): Promise<SecurityPolicy> {
    // A plain template, because orgPath has already encoded the id. The path tag would encode its
    // result a second time, slashes included.
    return this.get(`${orgPath(orgId)}/securityPolicy`);
  }

  /**
   * Reading may name another org, but writing goes to the current one.
   */
  updateSecurityPolicy(policy: SecurityPolicy): Promise<SecurityPolicy> {
    return this.put('v1/orgs/[org]/securityPolicy', policy);
  }

  getIdentityProviders(): Promise<IdentityProvider[]> {
    return this.get('v1/orgs/[org]/identityProviders');
  }

  getIdentityProvider(id: string): Promise<IdentityProvider> {
    return this.get(path`v1/orgs/[org]/identityProviders/${id}`);
  }

  createIdentityProvider(provider: Omit<IdentityProvider, 'id'>): Promise<string | undefined> {
    return this.post('v1/orgs/[org]/identityProviders', provider, { returnLocationHeader: true });
  }

  updateIdentityProvider(provider: IdentityProvider): Promise<IdentityProvider> {
    return this.put(path`v1/orgs/[org]/identityProviders/${provider.id}`, provider);
  }

  deleteIdentityProvider(id: string): Promise<unknown> {
    return this.delete(path`v1/orgs/[org]/identityProviders/${id}`);
  }

  getPersonSettings(): Promise<PersonSettings> {
    return this.get('v1/person/settings');
  }

  /** Takes the whole record: a field that is missing in it is lost. */
  updatePersonSettings(settings: PersonSettings): Promise<unknown> {
    return this.put('v1/person/settings', settings);
  }

  /** The zone of this device, by its IANA name. */
  pingTimezone(timezone: string): Promise<unknown> {
    return this.post('v1/person/timezonePing', { timezone });
  }
}
