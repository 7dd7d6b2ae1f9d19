/*
 * Keeps what one org asks the other to agree to. An amendment starts as Proposed in propose and
 * gets its later status from conclude. Answers to it pass through decide, which checks who may
 * give them and returns connection and amendment, so that reject and retract can tell the readers;
 * withdraw goes without those checks. The wanted change is only stored here as JSON: none of these
 * functions applies it to the connection.
 */
import { randomUUID } from 'node:crypto';

import type {
  ExternalConnectionAmendment,
  ExternalConnectionAmendmentStatus,
} from '@common/protocol/connection-records';
import type { Permission } from '@common/protocol/permission';

import { nextTime } from '../chat/clock';
import { Call } from '../core/endpoints';
import { ServiceContext } from '../core/context';
import { forbidden, found } from '../core/http-error';
import { activeConnection, outOfOrder } from './access';
import { nameOf } from './activities';
import { log, tellReaders } from './announcements';
import { Connection } from './connection';

interface AmendmentRow {
  readonly id: string;
  readonly connection_id: string;
  readonly status: ExternalConnectionAmendmentStatus;
  readonly org_id: string;
  readonly user_id: string;
  readonly proposed_at: string;
  readonly data: string;
}

/** What the orgs have proposed to each other, decided or not; the oldest first. */
export function amendmentsOf(context: ServiceContext, connectionId: string): ExternalConnectionAmendment[] {
  return context.db
    .all<AmendmentRow>(
      'SELECT * FROM connection_amendments WHERE connection_id = ? ORDER BY proposed_at',
      connectionId,
    )
    .map((row) => ({
      id: row.id,
      externalConnectionId: row.connection_id,
      amendmentStatus: row.status,
      proposedByUserId: row.user_id,
      proposedByOrgId: row.org_id,
      proposedByUser: nameOf(context, row.user_id),
      proposedDateTime: row.proposed_at,
      amendmentData: JSON.parse(row.data) as ExternalConnectionAmendment['amendmentData'],
    }));
}

export const openAmendments = (context: ServiceContext, connectionId: string) =>
  amendmentsOf(context, connectionId).filter(({ amendmentStatus }) => amendmentStatus === 'Proposed');

/**
 * Looks only among this connection's proposals, so the id of another connection's proposal counts
 * as unknown.
 */
export const amendmentIn = (call: Call<'amendmentId'>, connection: Connection): ExternalConnectionAmendment =>
  found(
    amendmentsOf(call.context, connection.id).find(({ id }) => id === call.params.amendmentId),
    'There is no such proposal.',
  );

/** Asks the other org to agree to a change. */
export function propose(
  call: Call,
  connection: Connection,
  data: ExternalConnectionAmendment['amendmentData'],
): void {
  const { context, caller } = call;
  const id = randomUUID();
  // The event below carries only the id, so the row is written first for whoever looks it up.
  context.db.run(
    `INSERT INTO connection_amendments (id, connection_id, status, org_id, user_id, proposed_at, data)
     VALUES (?, ?, 'Proposed', ?, ?, ?, ?)`,
    id,
    connection.id,
    caller.orgId,
    caller.userId,
    nextTime(),
    JSON.stringify(data),
  );
  tellReaders(call, connection, {
    type: 'ExternalConnectionAmendmentProposed',
    externalConnectionId: connection.id,
    principalOrgId: caller.orgId,
    externalConnectionAmendmentId: id,
  });
}

/** Notes what has become of a proposal. Nothing is decided twice, nor after the end of the connection. */
export function decide(
  call: Call<'connectionId' | 'amendmentId'>,
  permission: Permission,
  status: Exclude<ExternalConnectionAmendmentStatus, 'Proposed'>,
): { readonly connection: Connection; readonly amendment: ExternalConnectionAmendment } {
  const { caller } = call;
  const connection = activeConnection(call, permission);
  const amendment = amendmentIn(call, connection);
  const isOwn = amendment.proposedByOrgId === caller.orgId;
  // A retraction is compared by user, the other decisions by org. If somebody in org A has
  // proposed this, their colleagues can neither retract nor reject it here, while people of org B
  // can reject it but not retract it.
  if (status === 'Retracted' ? amendment.proposedByUserId !== caller.userId : isOwn) {
    throw forbidden(
      status === 'Retracted'
        ? 'Only the person who has proposed this can retract it.'
        : 'Only the other organization can decide about this.',
    );
  }
  // Checked after the question of who is asking, so somebody who may not decide gets the forbidden
  // error even when the proposal is closed.
  if (amendment.amendmentStatus !== 'Proposed') {
    throw outOfOrder('This has been decided already.');
  }
  conclude(call, amendment, status);
  // The amendment was read before the update, so its amendmentStatus still says Proposed.
  return { connection, amendment };
}

export function reject(call: Call<'connectionId' | 'amendmentId'>): void {
  const { connection, amendment } = decide(call, 'halvio.external_connection_amendment|reject', 'Rejected');
  log(call, connection, call.caller, { activity: 'AmendmentRejected', amendmentId: amendment.id });
  tell(call, connection, amendment, 'ExternalConnectionAmendmentRejected');
}

/**
 * Unlike a rejection, this leaves no entry in the log; the readers get an event only.
 */
export function retract(call: Call<'connectionId' | 'amendmentId'>): void {
  const { connection, amendment } = decide(call, 'halvio.external_connection_amendment|retract', 'Retracted');
  tell(call, connection, amendment, 'ExternalConnectionAmendmentRetracted');
}

/** Takes back what the caller's org wants no more, whoever has proposed it there. */
export function withdraw(call: Call, connection: Connection, amendment: ExternalConnectionAmendment): void {
  // Neither proposer nor status is checked here: whoever calls this has to pass an amendment that
  // is still open and comes from the caller's own org.
  conclude(call, amendment, 'Retracted');
  tell(call, connection, amendment, 'ExternalConnectionAmendmentRetracted');
}

/**
 * Overwrites the status without looking at the old one; the check against a second decision is in
 * decide.
 */
const conclude = (
  { context }: Call,
  { id }: ExternalConnectionAmendment,
  status: ExternalConnectionAmendmentStatus,
) => context.db.run('UPDATE connection_amendments SET status = ? WHERE id = ?', status, id);

const tell = (
  call: Call,
  connection: Connection,
  { id: amendmentId }: ExternalConnectionAmendment,
  type: 'ExternalConnectionAmendmentRejected' | 'ExternalConnectionAmendmentRetracted',
): void =>
  tellReaders(call, connection, {
    type,
    externalConnectionId: connection.id,
    principalOrgId: call.caller.orgId,
    amendmentId,
  });
