/*
 * Reads back the log that announcements.ts writes for a connection. activitiesOf turns rows into
 * the protocol's records and asks nameOf who has acted, as amendments.ts does for its proposals.
 * hasAccepted looks into the same table, so the log is more than history: an Accept entry of the
 * invited org is what says that it has agreed.
 */
import type { ExternalConnectionActivity } from '@common/protocol/connection-records';
import type { ExternalConnectionActivityType } from '@common/protocol/org-records';

import { ServiceContext } from '../core/context';
import { Database } from '../core/database';
import { userById } from '../people/users';
import { Connection } from './connection';

interface ActivityRow {
  readonly id: string;
  readonly connection_id: string;
  readonly activity: ExternalConnectionActivityType;
  readonly org_id: string;
  readonly user_id: string;
  readonly happened_at: string;
  readonly amendment_id: string | null;
  readonly data: string | null;
}

/** Entries of a connection's log, newest first. */
export function activitiesOf(
  context: ServiceContext,
  connectionId: string,
  { id, top = -1, skip = 0 }: { readonly id?: string; readonly top?: number; readonly skip?: number } = {},
): ExternalConnectionActivity[] {
  // The second placeholder has the number 2 and ?2 reads it again, so four values fill five
  // places. A null id lets each entry of the connection through, and SQLite takes a LIMIT of -1 as
  // none, so the defaults return the whole log.
  return context.db
    .all<ActivityRow>(
      `SELECT * FROM connection_activities WHERE connection_id = ? AND (? IS NULL OR id = ?2)
       ORDER BY happened_at DESC LIMIT ? OFFSET ?`,
      connectionId,
      id ?? null,
      top,
      skip,
    )
    .map((row) => ({
      id: row.id,
      externalConnectionId: row.connection_id,
      activity: row.activity,
      userOrgId: row.org_id,
      user: nameOf(context, row.user_id),
      timestamp: row.happened_at,
      ...(row.amendment_id && { amendmentId: row.amendment_id }),
      ...(row.data && { activityData: JSON.parse(row.data) as ExternalConnectionActivity['activityData'] }),
    }));
}

/** What the other org may know of somebody who acts. */
export function nameOf(context: ServiceContext, userId: string): ExternalConnectionActivity['user'] {
  const user = userById(context, userId);
  return user && { fullName: user.fullName, email: user.email };
}

/** Whether the invited org has accepted. */
export const hasAccepted = (db: Database, { id, invitedId }: Connection): boolean =>
  db.get(
    `SELECT 1 FROM connection_activities WHERE connection_id = ? AND activity = 'Accept' AND org_id = ?`,
    id,
    invitedId,
  ) !== undefined;
