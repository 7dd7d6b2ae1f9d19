import type { Permission } from '@client/core/records/permission';
import { isSameEmail } from '@common/connections/needs-attention';

import { Caller } from '../accounts/caller';
import { requirePermission } from '../accounts/rights';
import { ServiceContext } from '../core/context';
import { Call } from '../core/endpoints';
import { conflict, found } from '../core/http-error';
import { Connection, findConnections, isActive } from './connection';

export function emailOf({ db }: ServiceContext, { personId }: Caller): string {
  return db.get<{ email: string }>('SELECT email FROM persons WHERE id = ?', personId)?.email ?? '';
}

/** Whether the caller is the person whom an invitation went to, and no org has taken it yet. */
export const isInvited = (
  context: ServiceContext,
  caller: Caller,
  { invitedId, details }: Connection,
): boolean =>
  !invitedId &&
  details.connectionStatus === 'Pending' &&
  isSameEmail(details.recipientEmail, emailOf(context, caller));

/** The connection in the path; 404 unless it belongs to the caller's org or is an invitation to them. */
export function readableConnection({ context, caller, params }: Call<'connectionId'>): Connection {
  const [connection] = findConnections(context.db, 'id = ?', params.connectionId);
  const isReadable =
    connection &&
    ([connection.hostId, connection.invitedId].includes(caller.orgId) ||
      isInvited(context, caller, connection));
  return found(isReadable ? connection : undefined, 'There is no such connection.');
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
