import { isSameEmail } from '@common/connections/needs-attention';
import type { ExternalConnection } from '@common/protocol/org-records';
import type { Permission } from '@common/protocol/permission';

import { Caller } from '../accounts/caller';
import { hasPermission, requirePermission } from '../accounts/rights';
import { ServiceContext } from '../core/context';
import { Call } from '../core/endpoints';
import { conflict, found } from '../core/http-error';
import { Connection, connectionRecord, findConnections, isActive } from './connection';

export function emailOf({ db }: ServiceContext, { personId }: Caller): string {
  return db.get<{ email: string }>('SELECT email FROM persons WHERE id = ?', personId)?.email ?? '';
}

const isRecipient = (context: ServiceContext, caller: Caller, { details }: Connection): boolean =>
  isSameEmail(details.recipientEmail, emailOf(context, caller));

/** Whether the caller is the person whom an invitation went to, and no org has taken it yet. */
export const isInvited = (context: ServiceContext, caller: Caller, connection: Connection): boolean =>
  !connection.invitedId &&
  connection.details.connectionStatus === 'Pending' &&
  isRecipient(context, caller, connection);

/** Whether the caller may know who has invited whom: they manage connections, or the invitation went to them. */
const knowsInvitation = ({ context, caller }: Call, connection: Connection): boolean =>
  hasPermission(context, caller.userId, 'halvio.external_connection|read') ||
  isRecipient(context, caller, connection);

/**
 * The connections of the caller's org. Everybody knows the active ones, since it depends on them whom people can write
 * to. Visitors know only those through which they are here.
 */
export const connectionsOf = (call: Call): Connection[] =>
  findConnections(
    call.context.db,
    `(org_id = ?1 OR external_org_id = ?1) AND (
       id IN (SELECT connection_id FROM connection_visits WHERE user_id = ?2)
       OR EXISTS (SELECT 1 FROM users WHERE users.id = ?2 AND home_user_id IS NULL))`,
    call.caller.orgId,
    call.caller.userId,
  ).filter((connection) => isActive(connection) || knowsInvitation(call, connection));

/** What the caller may know of a connection. */
export function recordFor(call: Call, connection: Connection): ExternalConnection {
  const record = connectionRecord(call, connection);
  return knowsInvitation(call, connection)
    ? record
    : {
        ...record,
        recipientEmail: '',
        reasonForConnection: '',
        initiatedByUser: undefined,
        initiatedByUserEmail: '',
      };
}

/** The connection in the path; 404 unless it belongs to the caller's org or is an invitation to them. */
export function readableConnection(call: Call<'connectionId'>): Connection {
  const { context, caller, params } = call;
  const own = connectionsOf(call).find(({ id }) => id === params.connectionId);
  const [offered] = own ? [] : findConnections(context.db, 'id = ?', params.connectionId);
  return found(
    own ?? (offered && isInvited(context, caller, offered) ? offered : undefined),
    'There is no such connection.',
  );
}

/** A connection of the caller's org, for a request that needs this right. */
export function ownConnection(call: Call<'connectionId'>, permission: Permission): Connection {
  requirePermission(call.context, call.caller, permission);
  const connection = readableConnection(call);
  const isOwn = [connection.hostId, connection.invitedId].includes(call.caller.orgId);
  return found(isOwn ? connection : undefined, 'There is no such connection.');
}

/** Like `ownConnection`, for what is only possible while both orgs are connected. */
export function activeConnection(call: Call<'connectionId'>, permission: Permission): Connection {
  const connection = ownConnection(call, permission);
  if (!isActive(connection)) {
    throw outOfOrder('The organizations aren’t connected.');
  }
  return connection;
}

/** Refuses what isn't possible at this point of a connection's life. */
export const outOfOrder = (message: string) => conflict('ExternalConnectionState', message);
