import type { MemberRole } from '@common/people/member-roles';
import type { HalvioRequest } from '@common/protocol/chat-records';

import { permissionsOf } from '../../accounts/rights';
import { ServiceContext } from '../../core/context';
import { Work, tellUsers } from '../../core/work';
import { usersOfOrg } from '../../people/users';
import { memberIdsOf, membersOf } from '../members/members';
import { Place, isChat, mayGrant, placeById } from '../members/place';
import { SPACE_PERMISSIONS } from '../members/roles';

export type StoredRequest = Omit<HalvioRequest, 'recipientCanCompleteRequest'>;

/** People who may make the change themselves may decide about the request. */
export function mayComplete(
  context: ServiceContext,
  { request }: StoredRequest,
  place: Place,
  userId: string,
): boolean {
  const roles = [request.currentRole, request.requestedRole].filter((role) => role !== undefined);
  return mayGrant(context, place, userId, roles as MemberRole[]);
}

/**
 * Who hears of a request: those who may decide it, members or not, and all members, who see that it is open.
 */
export function recipientsOf(context: ServiceContext, request: StoredRequest, place: Place) {
  const members = memberIdsOf(context, place.id);
  const deciding = [...new Set([...members, ...managersAbove(context, place)])].filter((id) =>
    mayComplete(context, request, place, id),
  );
  return { deciding, others: members.filter((id) => !deciding.includes(id)) };
}

export const placeOf = ({ db }: ServiceContext, { channelId, spaceId }: StoredRequest): Place | undefined =>
  placeById(db, channelId ?? spaceId ?? '');

export function announce(work: Work, request: StoredRequest, place: Place): void {
  const { id: requestId, ...created } = request;
  const { deciding, others } = recipientsOf(work.context, request, place);
  const event = { type: 'HalvioRequestCreated', requestId, ...created } as const;
  tellUsers(work, deciding, { ...event, recipientCanCompleteRequest: true });
  tellUsers(work, others, { ...event, recipientCanCompleteRequest: false });
}

/** Removes a request that was answered or has lost its sense, and tells everybody who knows of it. */
export function close(
  work: Work,
  request: StoredRequest,
  place: Place,
  status?: HalvioRequest['status'],
): void {
  const { context } = work;
  const { id: requestId, ...fields } = request;
  const { deciding, others } = recipientsOf(context, request, place);
  context.db.run('DELETE FROM role_requests WHERE id = ?', requestId);
  tellUsers(
    work,
    [...deciding, ...others],
    status
      ? { type: 'HalvioRequestCompleted', requestId, ...fields, status }
      : { type: 'HalvioRequestDeleted', requestId, ...fields },
  );
}

/**
 * Clients remove the mark of a member with every request that ends. Whatever else is open for the same person in the
 * same space is therefore announced again.
 */
export function announceOthers(work: Work, { spaceId, request: { targetUserId } }: StoredRequest): void {
  const { context } = work;
  const open = context.db.all<{ record: string }>(
    `SELECT record FROM role_requests
     WHERE record ->> '$.spaceId' = ? AND record ->> '$.request.targetUserId' = ?`,
    spaceId ?? '',
    targetUserId,
  );
  for (const { record } of open) {
    const request: StoredRequest = JSON.parse(record);
    const place = placeOf(context, request);
    if (place) {
      announce(work, request, place);
    }
  }
}

/**
 * Deletes the requests of a place that is deleted, or those about people who leave it. Call it while they are
 * still members.
 */
export function withdrawRequests(work: Work, place: Place, targetUserIds?: readonly string[]): void {
  const requests = work.context.db
    .all<{ record: string }>('SELECT record FROM role_requests WHERE place_id = ?', place.id)
    .map(({ record }): StoredRequest => JSON.parse(record))
    .filter(({ request }) => targetUserIds?.includes(request.targetUserId) ?? true);
  requests.forEach((request) => close(work, request, place));
  requests.forEach((request) => announceOthers(work, request));
}

/** People whose rights come from the org, or from the space of a channel. */
function managersAbove(context: ServiceContext, place: Place): string[] {
  const ofOrg = usersOfOrg(context, place.orgId).filter((user) =>
    permissionsOf(user).includes('halvio.space_request|complete'),
  );
  const ofSpace = membersOf(context, (isChat(place) && place.spaceId) || '').filter(({ role }) =>
    SPACE_PERMISSIONS[role].includes('halvio.space_request|complete'),
  );
  return [...ofOrg.map(({ id }) => id), ...ofSpace.map(({ userId }) => userId)];
}
