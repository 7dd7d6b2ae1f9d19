import { randomUUID } from 'node:crypto';

import type {
  ConnectionSocketMessage,
  ExternalConnectionActivity,
} from '@common/protocol/connection-records';

import { userIdsWith } from '../accounts/rights';
import { nextTime } from '../chat/clock';
import { Work, tellUsers } from '../core/work';
import { Connection } from './connection';

/** Who does something, and in which org. */
export interface Actor {
  readonly userId: string;
  readonly orgId: string;
}

const orgIdsOf = ({ hostId, invitedId }: Connection) => [hostId, ...(invitedId ? [invitedId] : [])];

const readersOf = ({ context }: Work, connection: Connection): string[] =>
  orgIdsOf(connection).flatMap((orgId) => userIdsWith(context, orgId, 'halvio.external_connection|read'));

const everybodyWhoKnows = ({ context }: Work, connection: Connection): string[] =>
  context.db
    .all<{ id: string }>(
      `SELECT id FROM users WHERE org_id IN (SELECT value FROM json_each(?)) AND removed_at IS NULL AND (
         home_user_id IS NULL OR id IN (SELECT user_id FROM connection_visits WHERE connection_id = ?))`,
      JSON.stringify(orgIdsOf(connection)),
      connection.id,
    )
    .map(({ id }) => id);

/** The accounts of the person who has got the invitation, in the orgs of the connection or in all others. */
const accountsOfInvited = ({ context }: Work, connection: Connection, where: 'here' | 'elsewhere') =>
  context.db
    .all<{ id: string }>(
      `SELECT id FROM users WHERE person_id = (SELECT id FROM persons WHERE email = ?)
         AND org_id ${where === 'here' ? 'IN' : 'NOT IN'} (SELECT value FROM json_each(?))`,
      connection.details.recipientEmail,
      JSON.stringify(orgIdsOf(connection)),
    )
    .map(({ id }) => id);

/**
 * Tells the people of both orgs: everybody once the connection has been active, since their chats depend on it, and
 * before that those who manage connections or have got the invitation.
 */
export function tellOrgs(work: Work, connection: Connection, event: ConnectionSocketMessage): void {
  const { connectionStatus } = connection.details;
  const isBeingAgreed = connectionStatus === 'Pending' || connectionStatus === 'Declined';
  const userIds = isBeingAgreed
    ? [...readersOf(work, connection), ...accountsOfInvited(work, connection, 'here')]
    : everybodyWhoKnows(work, connection);
  tellUsers(work, [...new Set(userIds)], event);
}

/** Tells the person who has got the invitation, while they look at an org that doesn't belong to the connection. */
export function tellInvited(work: Work, connection: Connection, event: ConnectionSocketMessage): void {
  tellUsers(work, accountsOfInvited(work, connection, 'elsewhere'), event);
}

/** Tells those in both orgs who manage connections. */
export function tellReaders(work: Work, connection: Connection, event: ConnectionSocketMessage): void {
  tellUsers(work, readersOf(work, connection), event);
}

type Entry = Pick<ExternalConnectionActivity, 'activity' | 'amendmentId' | 'activityData'>;

/** Writes an entry into the connection's log. */
export function log(work: Work, connection: Connection, { userId, orgId }: Actor, entry: Entry): void {
  const id = randomUUID();
  work.context.db.run(
    `INSERT INTO connection_activities
       (id, connection_id, activity, org_id, user_id, happened_at, amendment_id, data)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    id,
    connection.id,
    entry.activity,
    orgId,
    userId,
    nextTime(),
    entry.amendmentId ?? null,
    entry.activityData ? JSON.stringify(entry.activityData) : null,
  );
  tellReaders(work, connection, {
    type: 'ExternalConnectionActivityCreated',
    externalConnectionId: connection.id,
    principalOrgId: orgId,
    externalConnectionActivityId: id,
  });
}
