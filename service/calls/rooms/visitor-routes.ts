import { FastifyInstance, FastifyRequest } from 'fastify';

import type {
  CallRoomOrg,
  VisitorRegistration,
  VisitorRequestStatus,
} from '@common/protocol/call-room-records';

import { bearerOf } from '../../accounts/caller';
import { ServiceContext } from '../../core/context';
import { isText, requiredField } from '../../core/fields';
import { HttpError, badRequest, conflict, found, unauthorized } from '../../core/http-error';
import { Pace } from '../../core/pace';
import { Work } from '../../core/work';
import { orgById } from '../../orgs/orgs';
import { callById, isActive, participantsOf, runningCallOfRoom } from '../call';
import { signGrant } from '../call-access';
import { announceKnock, withdraw } from './knocks';
import { Room, roomById } from './room';
import { requireLiveRoom } from './room-access';
import {
  Visitor,
  knock,
  register,
  signVisitorToken,
  visitorById,
  visitorOfToken,
  wasRefused,
} from './visitor';

const MINUTES = 60_000;
const LONGEST_NAME = 64;
/** The characters that names can't have: markup, and what breaks the line or turns the text around it. */
const NOT_IN_NAMES = /[<>\p{Cc}\p{Zl}\p{Zp}\u202a-\u202e\u2066-\u2069]/u;
/** Some characters take no room, so that a name of them alone would be none. */
const VISIBLE = /[^\s\p{Cf}]/u;

interface Knocking {
  readonly roomId: string;
  readonly requestId: string;
}

/** What people without an account may ask for: where a link leads, and to be let in there. */
export function visitorRoutes(app: FastifyInstance, context: ServiceContext): void {
  const { db } = context;
  const registrations = new Pace(60, 5 * MINUTES);
  // By address, since whoever is refused can come back under another name. Many others may wait there in one office.
  const knocks = new Pace(10, 5 * MINUTES, (visitorId) => wasRefused(visitorById(db, visitorId)));
  const base = '/api/v1/callRooms/:roomId';
  const workOf = (request: FastifyRequest): Work => ({ context, publish: request.publish.bind(request) });

  app.get<{ Params: Knocking }>(`${base}/org`, async ({ params }): Promise<CallRoomOrg> => {
    const room = roomById(db, params.roomId);
    const { orgId, allowsVisitors } = found(
      room?.revokedAt ? undefined : room,
      'There is no such call room.',
    );
    return { orgId, orgName: orgById(context, orgId).name, allowVisitors: allowsVisitors };
  });

  app.post<{ Params: Knocking }>(
    `${base}/visitors`,
    async ({ params, body, ip }): Promise<VisitorRegistration> => {
      const room = requireOpenRoom(context, params.roomId);
      const name = requiredField(body, 'displayName', isText).trim();
      if (!VISIBLE.test(name) || name.length > LONGEST_NAME || NOT_IN_NAMES.test(name)) {
        throw badRequest('This name can’t be used.');
      }
      requirePace(registrations, ip);
      const visitorUserId = register(db, room.id, name);
      return { visitorUserId, token: await signVisitorToken(db, visitorUserId) };
    },
  );

  app.post<{ Params: Knocking }>(`${base}/visitorRequests`, async (request) => {
    const visitor = await requireVisitor(request);
    const room = requireOpenRoom(context, visitor.roomId);
    if (visitor.requestId) {
      throw conflict('AlreadyKnocked', 'A registration is good for one request.');
    }
    const call = runningCallOfRoom(db, room.id);
    if (!call || !participantsOf(db, call.id).some(isActive)) {
      throw conflict('NoOneInCall', 'Nobody is there to open.');
    }
    requirePace(knocks, doorOf(request), visitor.id);
    const waiting = knock(db, visitor);
    announceKnock(workOf(request), room, waiting);
    return { requestId: waiting.requestId };
  });

  app.get<{ Params: Knocking }>(`${base}/visitorRequests/:requestId`, async (request) => {
    return statusOf(context, await requireKnock(request));
  });

  app.delete<{ Params: Knocking }>(`${base}/visitorRequests/:requestId`, async (request, reply) => {
    const visitor = await requireKnock(request);
    db.transaction(() => withdraw(workOf(request), visitor));
    return reply.code(204).send();
  });

  async function requireVisitor(request: FastifyRequest<{ Params: Knocking }>): Promise<Visitor> {
    const visitor = await visitorOfToken(db, bearerOf(request) ?? '');
    if (!visitor) {
      throw unauthorized('The visitor isn’t known any more.');
    }
    return found(visitor.roomId === request.params.roomId ? visitor : undefined);
  }

  async function requireKnock(request: FastifyRequest<{ Params: Knocking }>): Promise<Visitor> {
    const visitor = await requireVisitor(request);
    return found(visitor.requestId === request.params.requestId ? visitor : undefined);
  }
}

function requireOpenRoom(context: ServiceContext, roomId: string): Room {
  const room = requireLiveRoom(context, roomId);
  if (!room.allowsVisitors) {
    throw conflict('NotTakingVisitors', 'This call room takes no visitors.');
  }
  return room;
}

const doorOf = ({ ip, params }: FastifyRequest<{ Params: Knocking }>) => `${ip} ${params.roomId}`;

function requirePace(pace: Pace, who: string, id?: string): void {
  if (!pace.allows(who, id)) {
    throw new HttpError(429, 'Please wait a few minutes.');
  }
}

/** Each answer brings a new token, so that whoever stays in a call for long keeps a good one. */
async function statusOf({ db }: ServiceContext, visitor: Visitor): Promise<VisitorRequestStatus> {
  const status = visitor.outcome ?? 'Pending';
  const visitorToken = await signVisitorToken(db, visitor.id);
  const call = status === 'Admitted' && callById(db, visitor.callId ?? '');
  if (!call) {
    return { status, visitorToken };
  }
  return call.endedAt
    ? { status: 'Ended' }
    : {
        status,
        visitorToken,
        token: await signGrant(db, { callId: call.id, userId: visitor.id, signInId: null }),
        callId: call.id,
        callType: call.type,
        streamUserId: visitor.id,
      };
}
