import type { IntegrationCatalogEntry } from '@common/protocol/integration-records';
import type { Integration } from '@common/protocol/org-records';

import { ServiceContext } from '../core/context';
import { found } from '../core/http-error';
import { integrationsOf } from './integrations';

/** An app that every org can add, with the configuration that it starts with. */
export interface CatalogApp extends Omit<IntegrationCatalogEntry, 'isEnabledForOrg'> {
  readonly configuration?: Integration['configuration'];
}

export const GIF_APP: CatalogApp = {
  id: 'giphy',
  name: 'Giphy',
  description: 'Search for GIFs, and send them.',
  icon: 'giphy',
  type: 'Giphy',
  configuration: { type: 'Giphy', contentRating: 'pg-13' },
};

/** Plays an app outside, with pages of its own for installing it and for linking accounts. */
export const ACCOUNT_APP: CatalogApp = {
  id: 'timesheets',
  name: 'Timesheets',
  description: 'Reminds you of the hours that you have not written down yet.',
  type: 'OAuthApp',
};

const CATALOG: readonly CatalogApp[] = [
  GIF_APP,
  ACCOUNT_APP,
  {
    id: 'monitoring',
    name: 'Monitoring',
    description: 'Post alarms and recoveries of your systems into channels.',
    type: 'IncomingWebhook',
  },
];

export function catalogFor(context: ServiceContext, orgId: string): IntegrationCatalogEntry[] {
  const added = new Set(integrationsOf(context, orgId).map(({ catalogEntryId }) => catalogEntryId));
  return CATALOG.map(({ configuration: _start, ...entry }) => ({
    ...entry,
    isEnabledForOrg: added.has(entry.id),
  }));
}

export const catalogApp = (id: string): CatalogApp =>
  found(
    CATALOG.find((entry) => entry.id === id),
    'There is no such app in the catalog.',
  );
