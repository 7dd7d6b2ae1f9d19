import { randomUUID } from 'node:crypto';

import type { IdentityProvider } from '@client/core/records/org-records';

import { Database } from '../core/database';

/** The org's own providers, with which its people can sign in. */
export const identityProvidersOf = (db: Database, orgId: string): IdentityProvider[] =>
  db
    .all<{
      id: string;
      record: string;
    }>('SELECT id, record FROM identity_providers WHERE org_id = ? ORDER BY rowid', orgId)
    .map(({ id, record }) => ({ ...(JSON.parse(record) as Omit<IdentityProvider, 'id'>), id }));

export function addIdentityProvider(
  db: Database,
  orgId: string,
  provider: Omit<IdentityProvider, 'id'>,
): void {
  db.run(
    'INSERT INTO identity_providers (id, org_id, record) VALUES (?, ?, ?)',
    `sso-connection-${randomUUID()}`,
    orgId,
    JSON.stringify(provider),
  );
}
