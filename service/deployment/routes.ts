import { FastifyInstance } from 'fastify';

/** How clients find out whether the service can be reached: always quick, never empty. */
export function deploymentRoutes(app: FastifyInstance): void {
  app.get('/api/deployment', () => ({ status: 'ok' }));
}
