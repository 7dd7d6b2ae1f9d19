import { randomUUID } from 'node:crypto';

import type { RequestAnswer } from '@client/core/api/chat/role-requests-api';
import { MemberRole, roleWithout } from '@common/people/member-roles';

import { Call, Endpoints } from '../../core/endpoints';
import { isOneOf, isText, readFields, required } from '../../core/fields';
import { badRequest, forbidden, notFound } from '../../core/http-error';
import { userById } from '../../people/users';
import { requireChat } from '../chats/chat-access';
import { nextTime } from '../clock';
import { requireRight } from '../members/access';
import { requireOtherOwner } from '../members/joining';
import { roleOf, setRole } from '../members/member-routes';
import { roleIn } from '../members/members';
import { Place, isChat } from '../members/place';
import { checkFilter } from '../queries';
import { requireSpace, spaceById } from '../spaces/space';
import { StoredRequest, announce, announceOthers, close, mayComplete, placeOf } from './open-requests';

const SPACE = '/spaces/:spaceId';
const CHANNEL = `${SPACE}/channels/:chatId` as const;

/** Members who may not change a role ask those who may. */
export function requestRoutes(on: Endpoints): void {
  on.create(`${SPACE}/requests`, (call) => {
    const { space, access } = requireSpace(call, call.params.spaceId);
    requireRight(access, 'halvio.space_request|create');
    return createRequest(call, space);
  });
  on.create(`${CHANNEL}/requests`, (call) => {
    const { channel, access } = requireChat(call, call.params.chatId);
    requireRight(access, 'halvio.space_request|create');
    return createRequest(call, channel);
  });

  on.get('/halvioRequests', ({ context, caller, query }) => {
    checkFilter(query, "Status eq 'Pending'");
    return context.db
      .all<{ record: string }>('SELECT record FROM role_requests WHERE org_id = ?', caller.orgId)
      .map(({ record }): StoredRequest => JSON.parse(record))
      .filter((request) => {
        const place = placeOf(context, request);
        return place && mayComplete(context, request, place, caller.userId);
      })
      .map((request) => ({ ...request, recipientCanCompleteRequest: true }));
  });

  on.post([`${SPACE}/requests/:requestId/approve`, `${CHANNEL}/requests/:requestId/approve`], (call) =>
    complete(call, 'Approved'),
  );
  on.post([`${SPACE}/requests/:requestId/deny`, `${CHANNEL}/requests/:requestId/deny`], (call) =>
    complete(call, 'Denied'),
  );
}

function createRequest(call: Call, place: Place): string {
  const { context, caller } = call;
  const fields = readFields(call.body, {
    type: isOneOf('SetRoleRequest', 'RemoveRoleRequest'),
    targetUserId: isText,
    requestedRole: isText,
  });
  const targetUserId = required(fields.targetUserId, 'targetUserId');
  const currentRole = roleIn(context, place.id, targetUserId);
  if (!currentRole) {
    throw badRequest('This person is not a member.');
  }
  if (fields.requestedRole !== 'Owner') {
    requireOtherOwner(call, place.id, targetUserId);
  }
  const role = {
    type: required(fields.type, 'type'),
    targetUserId,
    currentRole,
    ...(fields.type === 'SetRoleRequest' && {
      requestedRole: roleOf({ role: fields.requestedRole }, place),
    }),
  };
  const open = context.db.get<{ id: string }>(
    "SELECT id FROM role_requests WHERE place_id = ? AND record ->> '$.request' = ?",
    place.id,
    JSON.stringify(role),
  );
  if (open) {
    return open.id;
  }
  const space = isChat(place) ? spaceById(context.db, place.spaceId ?? '') : place;
  const request: StoredRequest = {
    id: randomUUID(),
    ...(space && { spaceId: space.id, spaceView: space.details }),
    ...(isChat(place) && {
      channelId: place.id,
      channelView: { ...place.details, type: place.type },
    }),
    request: role,
    requestedByUserId: caller.userId,
    requestedDateTime: nextTime(),
    status: 'Pending',
  };
  context.db.run(
    'INSERT INTO role_requests (id, org_id, place_id, record) VALUES (?, ?, ?, ?)',
    request.id,
    caller.orgId,
    place.id,
    JSON.stringify(request),
  );
  announce(call, request, place);
  return request.id;
}

function complete(call: Call<'requestId'>, status: 'Approved' | 'Denied'): RequestAnswer {
  const { context, caller } = call;
  const row = context.db.get<{ record: string }>(
    'SELECT record FROM role_requests WHERE id = ? AND org_id = ?',
    call.params.requestId,
    caller.orgId,
  );
  const request = row && (JSON.parse(row.record) as StoredRequest);
  const place = request && placeOf(context, request);
  if (!place) {
    throw notFound('There is no such request.');
  }
  if (!mayComplete(context, request, place, caller.userId)) {
    throw forbidden();
  }
  const { targetUserId, requestedRole, currentRole } = request.request;
  const user = userById(context, targetUserId);
  // It may name a role that the person doesn't have any more. Granting it then would take another one.
  const isUpToDate = user && roleIn(context, place.id, targetUserId) === currentRole;
  const isGranted = status === 'Approved' && isUpToDate;
  if (isGranted) {
    setRole(call, place, targetUserId, (requestedRole as MemberRole | undefined) ?? roleWithout(user));
  }
  close(call, request, place, isGranted ? status : 'Denied');
  announceOthers(call, request);
  return { isOutdated: status === 'Approved' && !isUpToDate };
}
