/*
 * Keeps track of who from the invited org takes part in an active connection. Adding people takes
 * two steps: proposeMembers stores an amendment with their ids, and acceptAmendment turns it into
 * rows of connection_members when it is accepted. Removing works at once. A membership is ended
 * and not deleted, so only rows without ended_at count as present. Whenever rows have changed,
 * followConnections runs for the host org; it isn't told what changed, so it has to come after the
 * writes.
 */
import { randomUUID } from 'node:crypto';

import type {
  ExternalConnectionMembership,
  ExternalConnectionMembershipChange,
  ExternalOrgUser,
} from '@common/protocol/connection-records';

import { requirePermission } from '../accounts/rights';
import { nextTime } from '../chat/clock';
import { ServiceContext } from '../core/context';
import { Call } from '../core/endpoints';
import { isIdList, requiredField } from '../core/fields';
import { badRequest, found } from '../core/http-error';
import { teammatesOf } from '../people/users';
import { activeConnection, outOfOrder } from './access';
import { decide, openAmendments, propose } from './amendments';
import { log, tellReaders } from './announcements';
import { Connection } from './connection';
import { applyProposal } from './settings';
import { candidateIdsOf, followConnections, participantIdsOf } from './visitors';

/**
 * Leaves out ended_at, which is null in the rows that membershipsOf selects.
 */
interface MemberRow {
  readonly id: string;
  readonly user_id: string;
  readonly created_at: string;
}

/** Everybody of the invited org, whichever org asks. */
export function externalUsersOf(
  { context, caller }: Call,
  { invitedId, details }: Connection,
): ExternalOrgUser[] {
  // The invited org sees the nicknames of its own people in any case, the host only while the
  // connection allows it.
  const showsNicknames = details.allowNicknames || caller.orgId === invitedId;
  // Copies field by field, so that a field added to users later doesn't reach the other org by
  // itself.
  return teammatesOf(context, invitedId ?? '').map((user) => ({
    id: user.id,
    email: user.email,
    fullName: user.fullName,
    nickname: showsNicknames ? user.nickname : undefined,
    jobTitle: user.jobTitle,
    location: user.location,
    photoUrl: user.photoUrl,
    photoVersion: user.photoVersion,
    avatarColor: user.avatarColor,
  }));
}

/**
 * The userId is that of the person in the invited org, not of their account in the host org.
 */
export const membershipsOf = ({ db }: ServiceContext, { id }: Connection): ExternalConnectionMembership[] =>
  db
    .all<MemberRow>(
      'SELECT * FROM connection_members WHERE connection_id = ? AND ended_at IS NULL ORDER BY created_at',
      id,
    )
    .map((row) => ({
      id: row.id,
      externalConnectionId: id,
      userId: row.user_id,
      createdDateTime: row.created_at,
      endedDateTime: null,
    }));

/** Proposes new members. Those who take part or are proposed already are left out. */
export function proposeMembers(call: Call<'connectionId'>): void {
  const { context, caller, body } = call;
  const connection = activeConnection(call, 'halvio.external_connection_membership|create');
  requirePermission(context, caller, 'halvio.external_connection_amendment|create');
  if (connection.details.groupsThatCanJoin === 'Everyone') {
    throw outOfOrder('Everybody of that organization takes part already.');
  }
  // Ids sent twice count once. A single id from outside the invited org refuses the whole request,
  // while people who are known already are just skipped below.
  const userIds = [...new Set(requiredField(body, 'userIds', isIdList))];
  const candidates = new Set(candidateIdsOf(context, connection));
  if (!userIds.every((id) => candidates.has(id))) {
    throw badRequest('There is somebody who doesn’t belong to that organization.');
  }
  // Open amendments may also be about settings; those add nobody to the list.
  const proposed = openAmendments(context, connection.id).flatMap(({ amendmentData: data }) =>
    data.type === 'ChangeMembershipAmendmentData' ? (data.addedUserIds ?? []) : [],
  );
  // If a is proposed already and b takes part, a request for a, b and c proposes c alone. A
  // request for a and b succeeds without making an amendment.
  const known = new Set([...proposed, ...participantIdsOf(context, connection.id)]);
  const addedUserIds = userIds.filter((id) => !known.has(id));
  if (addedUserIds.length > 0) {
    propose(call, connection, { type: 'ChangeMembershipAmendmentData', addedUserIds, removedUserIds: [] });
  }
}

export function removeMember(call: Call<'connectionId' | 'membershipId'>): void {
  const { context, caller, params } = call;
  const connection = activeConnection(call, 'halvio.external_connection_membership|delete');
  // Searches only the present members of this connection, so the id of an ended membership, or of
  // one in another connection, isn't found.
  const membership = found(
    membershipsOf(context, connection).find(({ id }) => id === params.membershipId),
    'This person takes part no longer.',
  );
  // Once ended, the row falls out of the unique index on present members, and the same person can
  // be added again later.
  context.db.run('UPDATE connection_members SET ended_at = ? WHERE id = ?', nextTime(), membership.id);
  const activityData = { addedUserIds: [], removedUserIds: [membership.userId] };
  log(call, connection, caller, { activity: 'MembershipChanged', activityData });
  tellReaders(call, connection, {
    type: 'ExternalConnectionMembersRemoved',
    externalConnectionId: connection.id,
    principalOrgId: caller.orgId,
  });
  followConnections(call, connection.hostId);
}

/** Makes what the other org has proposed true. */
export function acceptAmendment(call: Call<'connectionId' | 'amendmentId'>): void {
  const { caller } = call;
  // Both kinds of amendment are accepted through the same route, so the status is settled here
  // before the type decides what else happens.
  const { connection, amendment } = decide(call, 'halvio.external_connection_amendment|accept', 'Accepted');
  const { id: amendmentId, amendmentData: data } = amendment;
  if (data.type === 'ChangeSettingsAmendmentData') {
    applyProposal(call, connection, amendment, data.changes);
    return;
  }
  // The change is logged in the name of whoever proposed it, and the approval below in the name of
  // the caller. The event names the caller's org.
  const by = { userId: amendment.proposedByUserId, orgId: amendment.proposedByOrgId };
  const activityData = addMembers(call, connection, data);
  log(call, connection, by, { activity: 'MembershipChanged', amendmentId, activityData });
  tellReaders(call, connection, {
    type: 'ExternalConnectionMembersAdded',
    externalConnectionId: connection.id,
    principalOrgId: caller.orgId,
    externalConnectionAmendmentId: amendmentId,
  });
  followConnections(call, connection.hostId);
  log(call, connection, caller, { activity: 'AmendmentApproved', amendmentId });
}

/** Leaves out people who have left their org since they were proposed. */
function addMembers(
  { context }: Call,
  connection: Connection,
  { addedUserIds = [] }: ExternalConnectionMembershipChange,
): ExternalConnectionMembershipChange {
  const candidates = new Set(candidateIdsOf(context, connection));
  const added = addedUserIds.filter((id) => candidates.has(id));
  for (const userId of added) {
    // The unique index covers connection and user while ended_at is null. Somebody who takes part
    // by now keeps their row, and the insert does nothing.
    context.db.run(
      'INSERT OR IGNORE INTO connection_members (id, connection_id, user_id, created_at) VALUES (?, ?, ?, ?)',
      randomUUID(),
      connection.id,
      userId,
      nextTime(),
    );
  }
  // Goes into the activity log, so it names those who passed the filter: of a and b proposed, with
  // b gone since, only a.
  return { addedUserIds: added, removedUserIds: [] };
}
