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

/** What one request has to tell thousands of people would hold up all others, so those get their turn in between. */
const LONGEST_TURN_MS = 10;

export function setUpEventQueue(app: FastifyInstance, events: EventHub): void {
  /** Events of requests that are answered, in the order of the answers. */
  const due: [Audience, Event][] = [];
  const sendDue = () => {
    const end = performance.now() + LONGEST_TURN_MS;
    for (let next = due[0]; next && performance.now() < end; next = due[0]) {
      const [audience, event] = next;
      void inBackground(() => events.publish(audience, event));
      due.shift();
    }
    if (due.length > 0) {
      setImmediate(sendDue);
    }
  };
  app.addHook('onClose', async () => void due.splice(0));

  app.decorateRequest('pendingEvents');
  app.decorateRequest('publish', function (audience, event) {
    this.pendingEvents.push([audience, event]);
  });
  app.addHook('onRequest', async (request) => {
    request.pendingEvents = [];
  });
  app.addHook('onSend', async (request, reply, payload) => {
    if (reply.statusCode < 400 && request.pendingEvents.length > 0) {
      const tell = () => {
        const isSending = due.length > 0;
        request.pendingEvents.splice(0).forEach((pending) => due.push(pending));
        if (!isSending) {
          sendDue();
        }
      };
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
