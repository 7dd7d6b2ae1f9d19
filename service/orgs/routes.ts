import { FastifyInstance } from 'fastify';

import { ServiceContext } from '../core/context';
import { endpoints } from '../core/endpoints';
import { orgPackRoutes, packCatalogRoutes } from './emoji-packs';
import { emojiRoutes } from './emojis';
import { orgRoutes } from './org-routes';
import { securityRoutes } from './security-routes';

/** Everything that belongs to an org as a whole. */
export function organizationRoutes(app: FastifyInstance, context: ServiceContext): void {
  const everywhere = endpoints(app, context, '/adminapi/v1');
  orgRoutes(everywhere);
  packCatalogRoutes(everywhere);
  const inOrg = endpoints(app, context, '/adminapi/v1/orgs/:orgId');
  emojiRoutes(inOrg);
  orgPackRoutes(inOrg);
  securityRoutes(inOrg);
}
