import { FastifyInstance } from 'fastify';

import { ServiceContext } from '../core/context';
import { endpoints as endpointsBelow } from '../core/endpoints';

export type { Call, Endpoints } from '../core/endpoints';

/** Nearly everything of the chat lies below one org. */
export const endpoints = (app: FastifyInstance, context: ServiceContext, base = '/api/v1/orgs/:orgId') =>
  endpointsBelow(app, context, base);

/** Clients address channels below their space and all other chats below the org or the person. */
export const chatPaths = <const Tail extends string>(tail: Tail) =>
  [
    `/spaces/:spaceId/channels/:chatId${tail}`,
    `/internalchats/:chatId${tail}`,
    `/user/internalchats/:chatId${tail}`,
  ] as const;
