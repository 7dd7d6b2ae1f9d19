import { FastifyInstance } from 'fastify';

import { ServiceContext } from '../core/context';
import { endpoints } from '../core/endpoints';
import { appConnectionRoutes } from './connections/connection-routes';
import { incomingRoutes } from './incoming-routes';
import { Installations } from './installations';
import { integrationRoutes } from './integration-routes';
import { webhookRoutes } from './webhook-routes';

/** The apps of the orgs: how admins manage them, and how they reach the service from outside. */
export function appRoutes(app: FastifyInstance, context: ServiceContext): void {
  const inOrg = endpoints(app, context, '/adminapi/v1/orgs/:orgId');
  const installations = new Installations(context);
  installations.register(app);
  integrationRoutes(inOrg, installations);
  webhookRoutes(inOrg);
  appConnectionRoutes(app, context, inOrg);
  incomingRoutes(app, context);
}
