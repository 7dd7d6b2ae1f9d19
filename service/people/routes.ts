import { FastifyInstance } from 'fastify';

import { factorSettings } from '../accounts/second-factors/factor-settings';
import { ServiceContext } from '../core/context';
import { endpoints } from '../core/endpoints';
import { appAlertRoutes } from './app-alerts';
import { invitationRoutes } from './invitations';
import { personSettingsRoutes } from './person-settings';
import { pictureRoutes } from './pictures';
import { presenceRoutes } from './presence-routes';
import { StatusClock } from './status-clock';
import { statusRoutes } from './status-routes';
import { userRoutes } from './user-routes';

/** All routes about people: their records, statuses and presence. */
export function peopleRoutes(app: FastifyInstance, context: ServiceContext): void {
  const clock = new StatusClock(context);
  app.addHook('onReady', async () => clock.wind());
  app.addHook('onClose', async () => clock.stop());

  const inOrg = endpoints(app, context, '/adminapi/v1/orgs/:orgId');
  invitationRoutes(inOrg);
  userRoutes(inOrg);
  statusRoutes(inOrg, clock);
  presenceRoutes(endpoints(app, context, '/api/v1/orgs/:orgId'));
  const everywhere = endpoints(app, context, '/adminapi/v1');
  personSettingsRoutes(everywhere);
  appAlertRoutes(everywhere);
  factorSettings(inOrg, everywhere);
  pictureRoutes(app, context.db);
}
