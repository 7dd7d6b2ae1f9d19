import { SchemaPathTree, maxLength, validate } from '@angular/forms/signals';

import { FormValidators } from '@client/ui-kit/field/form-validators';
import { LONGEST_NAME } from '@common/people/field-length-limits';
import { IdentityProvider } from '@common/protocol/org-records';

const SAML = 'SAML2P';

export interface ProviderForm {
  readonly type: IdentityProvider['type'];
  readonly displayName: string;
  readonly metadataUrl: string;
  readonly mappingEmail: string;
  readonly mappingFirstName: string;
  readonly mappingLastName: string;
  readonly mappingFullName: string;
  readonly clientId: string;
  readonly clientSecret: string;
  readonly authority: string;
}

export const PROVIDER_ERRORS = {
  duplicate: 'Name already exists.',
  invalidWebsite: 'Invalid website URL.',
} as const;

export function providerFormOf(provider?: IdentityProvider): ProviderForm {
  const { config } = provider ?? {};
  const mapping = config?.attributeMapping;
  return {
    type: provider?.type ?? SAML,
    displayName: provider?.displayName ?? '',
    metadataUrl: config?.metadataUrl ?? '',
    mappingEmail: mapping?.email ?? '',
    mappingFirstName: mapping?.first_name ?? '',
    mappingLastName: mapping?.last_name ?? '',
    mappingFullName: mapping?.full_name ?? '',
    clientId: config?.clientId ?? '',
    clientSecret: config?.clientSecret ?? '',
    authority: config?.authority ?? '',
  };
}

/** Whether a provider has a secret that the service doesn't show. It stays as it is unless there is a new one. */
export const hasHiddenSecret = (provider?: IdentityProvider): boolean =>
  provider?.type === 'OIDC' && !provider.config.clientSecret;

/** The rules of the form. `takenNames` are those of the org's other providers. */
export function providerRules(
  path: SchemaPathTree<ProviderForm>,
  takenNames: readonly string[],
  needsSecret: boolean,
): void {
  const needed = (field: SchemaPathTree<string>, type?: IdentityProvider['type']) =>
    validate(field, ({ value, valueOf }) =>
      value() || (type && valueOf(path.type) !== type) ? undefined : { kind: 'required' },
    );
  needed(path.displayName);
  maxLength(path.displayName, LONGEST_NAME);
  validate(path.displayName, ({ value }) =>
    takenNames.includes(value().trim()) ? { kind: 'duplicate' } : undefined,
  );
  needed(path.metadataUrl, SAML);
  validate(path.metadataUrl, ({ value, valueOf }) =>
    valueOf(path.type) === SAML && value() && !FormValidators.validateWebsite(value())
      ? { kind: 'invalidWebsite' }
      : undefined,
  );
  needed(path.mappingEmail, SAML);
  needed(path.clientId, 'OIDC');
  if (needsSecret) {
    needed(path.clientSecret, 'OIDC');
  }
  needed(path.authority, 'OIDC');
  // Only disables the button, since no single field is wrong.
  validate(path, ({ value }) => (hasName(value()) ? undefined : { kind: 'mapping' }));
}

const hasName = ({ type, mappingFullName, mappingFirstName, mappingLastName }: ProviderForm): boolean =>
  type !== SAML || Boolean(mappingFullName || (mappingFirstName && mappingLastName));

/** The provider for the service. An empty secret isn't sent, so that the service keeps the one that it has. */
export const providerOf = (form: ProviderForm, id = ''): IdentityProvider => ({
  id,
  displayName: form.displayName,
  type: form.type,
  config: {
    type: form.type === 'OIDC' ? 'OidcConfig' : 'SamlConfig',
    clientId: form.clientId,
    ...((form.clientSecret || !id) && { clientSecret: form.clientSecret }),
    attributeMapping: {
      email: form.mappingEmail,
      first_name: form.mappingFirstName,
      last_name: form.mappingLastName,
      full_name: form.mappingFullName,
    },
    authority: form.authority,
    metadataUrl: form.metadataUrl,
  },
});
