import { FastifyInstance } from 'fastify';

import { FeatureFlags } from './feature-flags';

/**
 * The addresses that the client kit of the hosted flag service calls, directly below the root. The kit gets
 * this service's address as `baseUrl` and `eventsUrl`.
 */
export function flagRoutes(app: FastifyInstance, flags: FeatureFlags): void {
  app.get('/sdk/evalx/:environmentId/contexts/*', () => flags.all());
  // Reports of the kit about its own use are accepted and ignored.
  app.post('/events/bulk/:environmentId', (_request, reply) => reply.code(202).send());
}
