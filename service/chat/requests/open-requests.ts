import type { HalvioRequest } from '@client/core/records/chat-records';
import type { MemberRole } from '@common/people/member-roles';

import { permissionsOf } from '../../accounts/rights';
import { ServiceContext } from '../../core/context';
import { Work, tellUsers } from '../../core/work';
import { usersOfOrg } from '../../people/users';
import { memberIdsOf, membersOf } from '../members/members';
import { Place, isChat, mayGrant } from '../members/place';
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

/**
 * Deletes the requests of a place that is deleted, or those about people who leave it. Call it while they are
 * still members.
 */
export function withdrawRequests(work: Work, place: Place, targetUserIds?: readonly string[]): void {
  const { db } = work.context;
  const requests = db
    .all<{ record: string }>('SELECT record FROM role_requests WHERE place_id = ?', place.id)
    .map(({ record }): StoredRequest => JSON.parse(record))
    .filter(({ request }) => targetUserIds?.includes(request.targetUserId) ?? true);
  for (const request of requests) {
    const { deciding, others } = recipientsOf(work.context, request, place);
    db.run('DELETE FROM role_requests WHERE id = ?', request.id);
    tellUsers(work, [...deciding, ...others], { type: 'HalvioRequestDeleted', requestId: request.id });
  }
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
