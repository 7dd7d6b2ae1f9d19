import { randomUUID } from 'node:crypto';

import type {
  ConnectionSocketMessage,
  ExternalConnectionActivity,
} from '@client/core/records/connection-records';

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

/** Tells everybody in both orgs who knows of the connection, since their chats depend on it. */
export function tellOrgs(work: Work, connection: Connection, event: ConnectionSocketMessage): void {
  const people = work.context.db.all<{ id: string }>(
    `SELECT id FROM users WHERE org_id IN (SELECT value FROM json_each(?)) AND removed_at IS NULL AND (
       home_user_id IS NULL OR id IN (SELECT user_id FROM connection_visits WHERE connection_id = ?))`,
    JSON.stringify(orgIdsOf(connection)),
    connection.id,
  );
  tellUsers(
    work,
    people.map(({ id }) => id),
    event,
  );
}

/** Tells the person who has got the invitation, while they look at an org that doesn't belong to the connection. */
export function tellInvited(work: Work, connection: Connection, event: ConnectionSocketMessage): void {
  const { db } = work.context;
  const person = db.get<{ id: string }>(
    'SELECT id FROM persons WHERE email = ?',
    connection.details.recipientEmail,
  );
  const elsewhere = db.all<{ id: string }>(
    'SELECT id FROM users WHERE person_id = ? AND org_id NOT IN (SELECT value FROM json_each(?))',
    person?.id ?? '',
    JSON.stringify(orgIdsOf(connection)),
  );
  tellUsers(
    work,
    elsewhere.map(({ id }) => id),
    event,
  );
}

/** Tells those in both orgs who manage connections. */
export function tellReaders(work: Work, connection: Connection, event: ConnectionSocketMessage): void {
  const readers = orgIdsOf(connection).flatMap((orgId) =>
    userIdsWith(work.context, orgId, 'halvio.external_connection|read'),
  );
  tellUsers(work, readers, event);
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
