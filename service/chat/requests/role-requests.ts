import { randomUUID } from 'node:crypto';

import { MemberRole, roleWithout } from '@common/people/member-roles';

import { ServiceContext } from '../../core/context';
import { Call, Endpoints } from '../../core/endpoints';
import { isOneOf, isText, readFields, required } from '../../core/fields';
import { badRequest, forbidden, notFound } from '../../core/http-error';
import { Work, tellUsers } from '../../core/work';
import { userById } from '../../people/users';
import { requireChat } from '../chats/chat-access';
import { nextTime } from '../clock';
import { requireRight } from '../members/access';
import { placeById } from '../members/groups';
import { requireOtherOwner } from '../members/joining';
import { roleOf, setRole } from '../members/member-routes';
import { roleIn } from '../members/members';
import { Place, isChat, mayGrant } from '../members/place';
import { checkFilter } from '../queries';
import { requireSpace, spaceById } from '../spaces/space';
import { StoredRequest, mayComplete, recipientsOf } from './open-requests';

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
  const space = isChat(place) ? spaceById(context.db, place.spaceId ?? '') : place;
  const request: StoredRequest = {
    id: randomUUID(),
    ...(space && { spaceId: space.id, spaceView: space.details }),
    ...(isChat(place) && {
      channelId: place.id,
      channelView: { ...place.details, type: place.type },
    }),
    request: {
      type: required(fields.type, 'type'),
      targetUserId,
      currentRole,
      ...(fields.type === 'SetRoleRequest' && {
        requestedRole: roleOf({ role: fields.requestedRole }, place),
      }),
    },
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

function announce(work: Work, request: StoredRequest, place: Place): void {
  const { id: requestId, ...created } = request;
  const { deciding, others } = recipientsOf(work.context, request, place);
  const event = { type: 'HalvioRequestCreated', requestId, ...created } as const;
  tellUsers(work, deciding, { ...event, recipientCanCompleteRequest: true });
  tellUsers(work, others, { ...event, recipientCanCompleteRequest: false });
}

/**
 * Clients remove the mark of a member with every answer. Whatever else is open for the same person in the
 * same space is therefore announced again.
 */
function announceOthers(work: Work, { spaceId, request: { targetUserId } }: StoredRequest): void {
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

const placeOf = ({ db }: ServiceContext, { channelId, spaceId }: StoredRequest): Place | undefined =>
  placeById(db, channelId ?? spaceId ?? '');

function complete(call: Call<'requestId'>, status: 'Approved' | 'Denied'): void {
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
  const { targetUserId, requestedRole } = request.request;
  const user = userById(context, targetUserId);
  const presentRole = roleIn(context, place.id, targetUserId);
  // Somebody who has left meanwhile gets no role, but the request is closed all the same.
  if (status === 'Approved' && user && presentRole) {
    // The person may have risen above the one who answers since the request was made.
    if (!mayGrant(context, place, caller.userId, [presentRole])) {
      throw forbidden();
    }
    setRole(call, place, targetUserId, (requestedRole as MemberRole | undefined) ?? roleWithout(user));
  }
  const { deciding, others } = recipientsOf(context, request, place);
  context.db.run('DELETE FROM role_requests WHERE id = ?', request.id);
  const { id: requestId, ...fields } = request;
  tellUsers(call, [...deciding, ...others], {
    type: 'HalvioRequestCompleted',
    requestId,
    ...fields,
    status,
  });
  announceOthers(call, request);
}
