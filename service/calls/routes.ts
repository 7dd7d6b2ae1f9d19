import { FastifyInstance } from 'fastify';

import { CALL_REJECTION_PATH, CALL_SOCKET_PATH, IceServer } from '@common/calls/call-relay';
import { inBackground } from '../core/background';
import { ServiceContext } from '../core/context';
import { endpoints } from '../core/endpoints';
import { isText, requiredField } from '../core/fields';
import { forbidden } from '../core/http-error';
import { declineCall, dropAbsent, endDeserted } from './attendance';
import { orgBackgroundRoutes, personBackgroundRoutes } from './backgrounds';
import { callById } from './call';
import { readGrant } from './call-access';
import { callRoutes } from './call-routes';
import { MediaServerOptions } from './media/media-server';
import { CallRelay } from './relay/call-relay';
import { callSocketHandler } from './relay/call-socket';
import { followAudiences } from './rooms/follow-audiences';
import { endOverdueKnocks } from './rooms/knocks';
import { knockRoutes, roomRoutes } from './rooms/room-routes';
import { visitorRoutes } from './rooms/visitor-routes';
import { endOverdueRinging, followMembers } from './ringing';

/** What can take away somebody's right to be in a call. */
const TAKES_RIGHTS: ReadonlySet<string> = new Set([
  'InternalChatMembersRemoved',
  'InternalChatArchived',
  'UserDeleted',
  'SessionsEnded',
  'ExternalConnectionUpdated',
  // With these, visitors lose their right. Nobody has to remove them one by one.
  'HalvioCallEnded',
  'CallRoomVisitorRequestResolved',
]);

const WATCH_MS = 1000;

/** Calls: who is in them, who is rung, and the lines between the browsers. */
export function callsRoutes(
  app: FastifyInstance,
  context: ServiceContext,
  iceServers: readonly IceServer[],
  mediaServer?: MediaServerOptions,
): void {
  const relay = new CallRelay(context, iceServers, mediaServer);
  context.peopleExtensions.push(followMembers, followAudiences);
  context.events.follow((type) => TAKES_RIGHTS.has(type) && relay.checkRights());
  const tasks = [() => relay.watch(), endOverdueRinging, endOverdueKnocks, dropAbsent, endDeserted];
  const watch = setInterval(
    () => tasks.forEach((task) => void inBackground(() => task(context))),
    WATCH_MS,
  ).unref();
  app.addHook('onReady', () => relay.media.open());
  app.addHook('onClose', async () => {
    clearInterval(watch);
    await relay.media.close();
  });

  app.get(`/api/${CALL_SOCKET_PATH}`, { websocket: true }, callSocketHandler(relay));
  const ofOrg = endpoints(app, context, '/api/v1/orgs/:orgId');
  callRoutes(ofOrg);
  roomRoutes(ofOrg);
  knockRoutes(ofOrg);
  visitorRoutes(app, context);
  orgBackgroundRoutes(ofOrg);
  personBackgroundRoutes(endpoints(app, context, '/api/v1'));

  // The token says who declines which call, so that this works from whichever org the person has open.
  app.post(`/api/${CALL_REJECTION_PATH}`, async (request, reply) => {
    const grant = await readGrant(context.db, requiredField(request.body, 'token', isText));
    const call = grant && callById(context.db, grant.callId);
    if (!call) {
      throw forbidden('The token opens no call.');
    }
    const work = { context, publish: request.publish.bind(request) };
    context.db.transaction(() => declineCall(work, call, grant.userId));
    return reply.code(204).send();
  });
}
