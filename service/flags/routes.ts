import { FastifyInstance } from 'fastify';

import { FeatureFlags } from './feature-flags';

/**
 * The addresses that the hosted flag service's own client kit calls, right below the service's root: give
 * the kit the service's address as `baseUrl`, `streamUrl` and `eventsUrl`.
 */
export function flagRoutes(app: FastifyInstance, flags: FeatureFlags): void {
  app.get('/sdk/goals/:environmentId', () => []);
  app.get('/sdk/evalx/:environmentId/contexts/*', () => flags.all());
  app.get('/eval/:environmentId/*', (_request, reply) => {
    reply.hijack();
    reply.raw.writeHead(200, {
      'Content-Type': 'text/event-stream',
      'Cache-Control': 'no-cache',
      'Access-Control-Allow-Origin': '*',
    });
    flags.stream(reply.raw);
  });
  // What the kit reports about its use interests nobody here.
  app.post('/events/bulk/:environmentId', (_request, reply) => reply.code(202).send());
  app.post('/events/diagnostic/:environmentId', (_request, reply) => reply.code(202).send());
}
