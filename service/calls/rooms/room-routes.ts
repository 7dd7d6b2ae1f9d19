import type { CallRoomAudience, CallRoomEntrance } from '@common/protocol/call-room-records';

import { Call, Endpoints } from '../../core/endpoints';
import { isFlag, isIdList, isObject, isOneOf, isText, orNull, readFields, required } from '../../core/fields';
import { HttpError, badRequest, conflict, forbidden, found } from '../../core/http-error';
import { Work, tellUsers } from '../../core/work';
import { enterRoom } from '../attendance';
import { isIn, runningCallOfRoom } from '../call';
import { signGrant } from '../call-access';
import { endKnocks, requestOf, settle } from './knocks';
import { Room, changeRoom, insertRoom, revokeRoom, roomById, roomsOfOrg } from './room';
import { joinersOf, mayCreate, mayJoin, requireManagedRoom, requireRoom } from './room-access';
import { announceRoom } from './room-events';
import { roomRecord } from './room-record';
import { Visitor, findVisitors, visitorById, waitingAt } from './visitor';

const LONGEST_NAME = 100;
/** Each of them is looked up whenever somebody lists the rooms. */
const MOST_NAMED = 1000;

/** The rooms of an org, and the way into their calls. */
export function roomRoutes(on: Endpoints): void {
  on.get('/callRooms', ({ context, caller }) =>
    roomsOfOrg(context.db, caller.orgId)
      .filter((room) => mayJoin(context, room, caller.userId))
      .map((room) => roomRecord(context, room, caller)),
  );

  on.create('/callRooms', (call) => {
    const { context, caller } = call;
    if (!mayCreate(call)) {
      throw forbidden('You may not create call rooms.');
    }
    const { name = null, type, audience, allowsVisitors = false } = settingsIn(call.body);
    const id = insertRoom(context.db, {
      orgId: caller.orgId,
      createdBy: caller.userId,
      name,
      type: required(type, 'callType'),
      audience: required(audience, 'audience'),
      allowsVisitors,
    });
    announceRoom(call, found(roomById(context.db, id)), 'CallRoomCreated');
    return id;
  });

  on.get('/callRooms/:roomId', (call) =>
    roomRecord(call.context, requireRoom(call, call.params.roomId), call.caller),
  );

  on.patch('/callRooms/:roomId', (call) => {
    const { context } = call;
    const before = requireManagedRoom(call, call.params.roomId);
    const after = { ...before, ...settingsIn(call.body) };
    if (after.type !== before.type && runningCallOfRoom(context.db, before.id)) {
      throw new HttpError(409, 'The call type can’t change during a call.');
    }
    changeRoom(context.db, after);
    announceRoom(call, after, 'CallRoomUpdated');
    const joiners = joinersOf(context, after);
    const shutOut = [...joinersOf(context, before)].filter((id) => !joiners.has(id));
    tellUsers(call, shutOut, { type: 'CallRoomAccessRemoved', callRoomId: before.id });
    if (!after.allowsVisitors) {
      endKnocks(call, after);
    }
  });

  on.delete('/callRooms/:roomId', (call) => {
    const room = requireManagedRoom(call, call.params.roomId);
    revokeRoom(call.context.db, room.id);
    announceRoom(call, room, 'CallRoomRevoked');
    endKnocks(call, room);
  });

  on.post('/callRooms/:roomId/join', async (call): Promise<CallRoomEntrance> => {
    const { context, caller } = call;
    const { userId, sessionId: signInId } = caller;
    const { id: callId, type: callType } = enterRoom(call, requireRoom(call, call.params.roomId), userId);
    return { token: await signGrant(context.db, { callId, userId, signInId }), callId, callType };
  });
}

/** The people in a room's call decide about its visitors. */
export function knockRoutes(on: Endpoints): void {
  const path = '/callRooms/:roomId/visitorRequests';

  on.get(path, (call) => {
    const { room } = requireInside(call);
    return waitingAt(call.context.db, room.id).map(requestOf);
  });

  on.post(`${path}/:requestId/admit`, (call) => {
    const { room, callId } = requireInside(call);
    settle(call, room, requireWaiting(call, room, call.params.requestId), 'Admitted', callId);
  });

  on.post(`${path}/:requestId/decline`, (call) => {
    const { room } = requireInside(call);
    settle(call, room, requireWaiting(call, room, call.params.requestId), 'Declined');
  });

  on.post('/callRooms/:roomId/visitors/:visitorId/remove', (call) => {
    const { room } = requireInside(call);
    const visitor = visitorById(call.context.db, call.params.visitorId);
    if (found(visitor?.roomId === room.id ? visitor : undefined).outcome !== 'Admitted') {
      throw conflict('AlreadyGone', 'This visitor isn’t in the call.');
    }
    settle(call, room, found(visitor), 'Removed');
  });
}

function requireInside({ context, caller, params }: Call<'roomId'>): {
  readonly room: Room;
  readonly callId: string;
} {
  const room = roomById(context.db, params.roomId);
  const own = found(room?.orgId === caller.orgId ? room : undefined, 'There is no such call room.');
  const running = runningCallOfRoom(context.db, own.id);
  if (!running || !isIn(context.db, running.id, caller.userId)) {
    throw forbidden('Only people in the call decide about visitors.');
  }
  return { room: own, callId: running.id };
}

function requireWaiting({ context }: Work, room: Room, requestId: string): Visitor {
  const [visitor] = findVisitors(context.db, 'request_id = ? AND room_id = ?', requestId, room.id);
  if (found(visitor, 'There is no such request.').outcome !== 'Pending') {
    throw conflict('AlreadyAnswered', 'Somebody was faster.');
  }
  return found(visitor);
}

function settingsIn(body: unknown): Partial<Pick<Room, 'name' | 'type' | 'audience' | 'allowsVisitors'>> {
  const { name, callType, audience, allowVisitors } = readFields(body, {
    name: orNull(isText),
    callType: isOneOf('AudioCall', 'VideoCall'),
    audience: isObject,
    allowVisitors: isFlag,
  });
  if (name && name.length > LONGEST_NAME) {
    throw badRequest('The name is too long.');
  }
  return {
    ...(name !== undefined && { name: name?.trim() || null }),
    ...(callType && { type: callType }),
    ...(audience && { audience: audienceIn(audience) }),
    ...(allowVisitors !== undefined && { allowsVisitors: allowVisitors }),
  };
}

function audienceIn(audience: object): Required<CallRoomAudience> {
  const { audienceType, ...lists } = readFields(audience, {
    audienceType: isOneOf('Org', 'Restricted'),
    spaceIds: isIdList,
    channelIds: isIdList,
    userGroupIds: isIdList,
    userIds: isIdList,
  });
  const type = required(audienceType, 'audienceType');
  const none = { spaceIds: [], channelIds: [], userGroupIds: [], userIds: [] };
  if (type === 'Org') {
    return { audienceType: type, ...none };
  }
  const count = Object.values(lists).flat().length;
  if (count === 0) {
    throw badRequest('Nobody could join.');
  }
  if (count > MOST_NAMED) {
    throw badRequest('These are too many. Please choose a group of them.');
  }
  return { audienceType: type, ...none, ...lists };
}
