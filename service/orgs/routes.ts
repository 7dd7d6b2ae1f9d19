import { FastifyInstance } from 'fastify';

import { ServiceContext } from '../core/context';
import { endpoints } from '../core/endpoints';
import { connectionRoutes } from './connections';
import { emojiRoutes } from './emojis';
import { integrationRoutes } from './integrations';
import { orgRoutes } from './org-routes';
import { securityRoutes } from './security-routes';

/** Everything that belongs to an org as a whole. */
export function organizationRoutes(app: FastifyInstance, context: ServiceContext): void {
  orgRoutes(endpoints(app, context, '/adminapi/v1'));
  const inOrg = endpoints(app, context, '/adminapi/v1/orgs/:orgId');
  connectionRoutes(inOrg);
  integrationRoutes(inOrg);
  emojiRoutes(inOrg);
  securityRoutes(inOrg);
}
