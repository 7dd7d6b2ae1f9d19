import type { ExternalConnection } from '@client/core/records/org-records';

import { ServiceContext } from '../core/context';
import { Endpoints } from '../core/endpoints';
import { userById } from '../people/users';
import { orgById } from './orgs';

interface ConnectionRow {
  readonly id: string;
  readonly org_id: string;
  readonly external_org_id: string | null;
  readonly initiated_by: string;
  readonly record: string;
}

/** Connections between the org and others, no matter which side has started them. */
export function connectionRoutes(on: Endpoints): void {
  on.get('/externalConnections', ({ context, caller }) => connectionsOf(context, caller.orgId));
  on.get('/externalConnections/needsAttention', ({ context, caller }) =>
    connectionsOf(context, caller.orgId).filter(({ connectionStatus }) => connectionStatus === 'Pending'),
  );
}

function connectionsOf(context: ServiceContext, orgId: string): ExternalConnection[] {
  return context.db
    .all<ConnectionRow>('SELECT * FROM external_connections WHERE org_id = ?1 OR external_org_id = ?1', orgId)
    .map((row) => toConnection(context, row));
}

function toConnection(context: ServiceContext, row: ConnectionRow): ExternalConnection {
  const initiatedByUser = userById(context, row.initiated_by);
  return {
    ...(JSON.parse(row.record) as Omit<ExternalConnection, 'id' | 'orgId' | 'org'>),
    id: row.id,
    orgId: row.org_id,
    org: shortOrg(context, row.org_id),
    ...(row.external_org_id && {
      externalOrgId: row.external_org_id,
      externalOrg: shortOrg(context, row.external_org_id),
    }),
    initiatedByUser,
    initiatedByUserEmail: initiatedByUser?.email ?? '',
  };
}

/** The part of an org's record that connected orgs may see. */
function shortOrg(context: ServiceContext, orgId: string): ExternalConnection['org'] {
  const { id, name, logoUrl, logoVersion, avatarColor } = orgById(context, orgId);
  return { id, name, logoUrl, logoVersion, avatarColor };
}
