import { FastifyInstance } from 'fastify';

import type { SocketMessage } from '@client/core/records/socket-message';

import { Audience, EventHub } from './event-hub';

declare module 'fastify' {
  interface FastifyRequest {
    /** Tells others what this request changed, once its answer is out and only if it succeeded. */
    publish(audience: Audience, event: SocketMessage): void;
    pendingEvents: [Audience, SocketMessage][];
  }
}

export function setUpEventQueue(app: FastifyInstance, events: EventHub): void {
  app.decorateRequest('pendingEvents');
  app.decorateRequest('publish', function (audience, event) {
    this.pendingEvents.push([audience, event]);
  });
  app.addHook('onRequest', async (request) => {
    request.pendingEvents = [];
  });
  app.addHook('onResponse', async (request, reply) => {
    if (reply.statusCode < 400) {
      request.pendingEvents.forEach(([audience, event]) => events.publish(audience, event));
    }
  });
}
