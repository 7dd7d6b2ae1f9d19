import { FastifyInstance } from 'fastify';

import { inBackground } from '../core/background';
import { Audience, Event, EventHub } from './event-hub';

declare module 'fastify' {
  interface FastifyRequest {
    /** Queues an event. It is sent after the answer, and only if the request has succeeded. */
    publish(audience: Audience, event: Event): void;
    pendingEvents: [Audience, Event][];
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
  app.addHook('onSend', async (request, reply, payload) => {
    if (reply.statusCode < 400 && request.pendingEvents.length > 0) {
      const tell = () =>
        request.pendingEvents
          .splice(0)
          .forEach(([audience, event]) => void inBackground(() => events.publish(audience, event)));
      // The client may have lost its connection before the answer. The change has been made nevertheless, so
      // the events are sent at once.
      if (reply.raw.destroyed) {
        tell();
      } else {
        reply.raw.once('close', tell);
      }
    }
    return payload;
  });
}
