import type { ExternalConnectionSettings } from '@common/protocol/connection-records';
import type { ExternalConnection } from '@common/protocol/org-records';

import { ServiceContext } from '../core/context';
import { Database } from '../core/database';
import type { Call } from '../core/endpoints';
import { orgById } from '../orgs/orgs';
import { userById } from '../people/users';

/** The part of a connection that is stored as JSON. */
export type ConnectionDetails = ExternalConnectionSettings &
  Pick<
    ExternalConnection,
    'recipientEmail' | 'recipientOrgName' | 'reasonForConnection' | 'connectionStatus'
  > & {
    readonly createdDateTime: string;
  };

/** Two orgs that work together, or one that has invited another. */
export interface Connection {
  readonly id: string;
  readonly hostId: string;
  /** None until somebody has taken the invitation. */
  readonly invitedId: string | null;
  readonly initiatedBy: string;
  readonly details: ConnectionDetails;
}

interface ConnectionRow {
  readonly id: string;
  readonly org_id: string;
  readonly external_org_id: string | null;
  readonly initiated_by: string;
  readonly record: string;
}

/** Connections for which an SQL condition holds, newest first. */
export function findConnections(
  db: Database,
  condition: string,
  ...values: readonly (string | number)[]
): Connection[] {
  return db
    .all<ConnectionRow>(
      `SELECT * FROM external_connections WHERE ${condition} ORDER BY record ->> 'createdDateTime' DESC`,
      ...values,
    )
    .map((row) => ({
      id: row.id,
      hostId: row.org_id,
      invitedId: row.external_org_id,
      initiatedBy: row.initiated_by,
      details: JSON.parse(row.record) as ConnectionDetails,
    }));
}

export const isActive = ({ details }: Connection): boolean => details.connectionStatus === 'Active';

export function insertConnection(db: Database, connection: Connection): void {
  db.run(
    'INSERT INTO external_connections (id, org_id, external_org_id, initiated_by, record) VALUES (?, ?, ?, ?, ?)',
    connection.id,
    connection.hostId,
    connection.invitedId,
    connection.initiatedBy,
    JSON.stringify(connection.details),
  );
}

/** Stores changes and returns the connection with them. */
export function changeConnection(
  db: Database,
  connection: Connection,
  {
    invitedId = connection.invitedId,
    ...changes
  }: Partial<ConnectionDetails> & { readonly invitedId?: string | null },
): Connection {
  const changed: Connection = { ...connection, invitedId, details: { ...connection.details, ...changes } };
  db.run(
    'UPDATE external_connections SET external_org_id = ?, record = ? WHERE id = ?',
    changed.invitedId,
    JSON.stringify(changed.details),
    changed.id,
  );
  return changed;
}

/** The record that clients of both orgs read. The host's own people always see each other's nicknames. */
export function connectionRecord(
  { context, caller }: Pick<Call, 'context' | 'caller'>,
  connection: Connection,
): ExternalConnection {
  const { id, hostId, invitedId, initiatedBy, details } = connection;
  const user = userById(context, initiatedBy);
  const showsNickname = details.allowNicknames || (caller.orgId === hostId && !caller.homeUserId);
  return {
    ...details,
    id,
    orgId: hostId,
    org: orgInBrief(context, hostId),
    ...(invitedId && { externalOrgId: invitedId, externalOrg: orgInBrief(context, invitedId) }),
    ...(user && {
      initiatedByUser: {
        fullName: user.fullName,
        email: user.email,
        nickname: showsNickname ? user.nickname : undefined,
      },
    }),
    initiatedByUserEmail: user?.email ?? '',
  };
}

/** The part of an org's record that connected orgs may see. */
function orgInBrief(context: ServiceContext, orgId: string): ExternalConnection['org'] {
  const { id, name, logoUrl, logoVersion, avatarColor } = orgById(context, orgId);
  return { id, name, logoUrl, logoVersion, avatarColor };
}
