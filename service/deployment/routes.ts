import { FastifyInstance } from 'fastify';

/** Lets clients check whether the service can be reached. The answer is quick and never empty. */
export function deploymentRoutes(app: FastifyInstance): void {
  app.get('/api/deployment', () => ({ status: 'ok' }));
}
