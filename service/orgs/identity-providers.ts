import { randomUUID } from 'node:crypto';

import type { IdentityProvider, IdentityProviderConfig } from '@common/protocol/org-records';

import { ServiceContext } from '../core/context';
import { isName, isObject, isOneOf, isText, readFields, required } from '../core/fields';
import { found, wrongField } from '../core/http-error';

type NewProvider = Omit<IdentityProvider, 'id'>;

interface ProviderRow {
  readonly id: string;
  readonly record: string;
}

const EMPTY_CONFIG = {
  metadataUrl: '',
  attributeMapping: { email: '', first_name: '', last_name: '', full_name: '' },
  clientId: '',
  authority: '',
};

/** The org's own providers, with which its people can sign in. Their secrets stay here. */
export const identityProvidersOf = (context: ServiceContext, orgId: string): IdentityProvider[] =>
  context.db
    .all<ProviderRow>('SELECT id, record FROM identity_providers WHERE org_id = ? ORDER BY rowid', orgId)
    .map((row) => toProvider(context, row));

export const identityProvider = (context: ServiceContext, orgId: string, id: string): IdentityProvider =>
  found(
    identityProvidersOf(context, orgId).find((provider) => provider.id === id),
    'There is no such identity provider.',
  );

/** A provider with all that a login with it takes. */
export interface ProviderAccess {
  readonly provider: IdentityProvider;
  readonly clientSecret: string;
  /** The vendor's id of the org. */
  readonly organizationId: string;
}

export function providerAccess(context: ServiceContext, id: string): ProviderAccess {
  const row = found(
    context.db.get<ProviderRow & { secret: string | null; organizationId: string }>(
      `SELECT identity_providers.id, identity_providers.record, client_secret AS secret,
         stytch_id AS organizationId
       FROM identity_providers JOIN orgs ON orgs.id = org_id WHERE identity_providers.id = ?`,
      id,
    ),
    'There is no such identity provider.',
  );
  return {
    provider: toProvider(context, row),
    clientSecret: (row.secret && context.secrets.decrypt(row.secret)) ?? '',
    organizationId: row.organizationId,
  };
}

export function addIdentityProvider(context: ServiceContext, orgId: string, provider: NewProvider): string {
  const id = `sso-connection-${randomUUID()}`;
  const { clientSecret = '', ...config } = provider.config;
  context.db.run(
    'INSERT INTO identity_providers (id, org_id, record, client_secret) VALUES (?, ?, ?, ?)',
    id,
    orgId,
    JSON.stringify({ ...provider, config }),
    context.secrets.encrypt(clientSecret),
  );
  return id;
}

/** Keeps the stored secret if there is no new one. */
export function changeIdentityProvider(context: ServiceContext, id: string, provider: NewProvider): void {
  const { clientSecret, ...config } = provider.config;
  context.db.run(
    'UPDATE identity_providers SET record = ?, client_secret = coalesce(?, client_secret) WHERE id = ?',
    JSON.stringify({ ...provider, config }),
    clientSecret ? context.secrets.encrypt(clientSecret) : null,
    id,
  );
}

/** What an admin has entered. `others` are the providers that the org has besides this one. */
export function identityProviderIn(body: unknown, others: readonly IdentityProvider[]): NewProvider {
  const fields = readFields(body, {
    displayName: isName,
    type: isOneOf('SAML2P', 'OIDC'),
    config: isObject,
  });
  const type = required(fields.type, 'type');
  const displayName = required(fields.displayName, 'displayName').trim();
  if (others.some((other) => other.displayName === displayName)) {
    throw wrongField('displayName', 'Name already exists.');
  }
  const { attributeMapping, ...texts } = readFields(required(fields.config, 'config'), {
    metadataUrl: isText,
    attributeMapping: isObject,
    clientId: isText,
    clientSecret: isText,
    authority: isText,
  });
  const mapping = readFields(attributeMapping ?? {}, {
    email: isText,
    first_name: isText,
    last_name: isText,
    full_name: isText,
  });
  const config = {
    ...EMPTY_CONFIG,
    ...texts,
    attributeMapping: { ...EMPTY_CONFIG.attributeMapping, ...mapping },
  };
  const needed = type === 'OIDC' ? [config.clientId, config.authority] : [config.metadataUrl, mapping.email];
  if (needed.some((text) => !text?.trim())) {
    throw wrongField('config', 'The identity provider is incomplete.');
  }
  return { displayName, type, config: { ...config, type: type === 'OIDC' ? 'OidcConfig' : 'SamlConfig' } };
}

/** Adds the addresses that an admin enters at the provider. */
function toProvider({ url }: ServiceContext, { id, record }: ProviderRow): IdentityProvider {
  const provider = JSON.parse(record) as NewProvider;
  const login = new URLSearchParams({
    connection_id: id,
    login_redirect_url: `${url}/sso-authenticate`,
  });
  const config: IdentityProviderConfig = {
    ...provider.config,
    callbackUrl: `${url}/v1/public/sso/callback/${id}`,
    ...(provider.type === 'OIDC'
      ? { applicationLoginUri: `${url}/v1/public/sso/start?${login}` }
      : { audienceUri: `${url}/v1/public/sso/${id}` }),
  };
  return { ...provider, id, config };
}
