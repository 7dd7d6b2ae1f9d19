import { FastifyInstance } from 'fastify';

import { ServiceContext } from '../../core/context';
import { Call, Endpoints } from '../../core/endpoints';
import { HttpError, found } from '../../core/http-error';
import { newToken } from '../../core/secrets';
import { ShortLived } from '../../core/short-lived';
import { appIn } from '../integration-routes';
import { connectionsOf, isConnectable } from './app-connections';
import { DEMO_APP_PAGE, Consent, demoAppPage } from './demo-app-page';

const MINUTES = 10;

/** Links people's own accounts with the apps of their org. */
export function appConnectionRoutes(app: FastifyInstance, context: ServiceContext, inOrg: Endpoints): void {
  const consents = new ShortLived<Consent>(MINUTES);
  demoAppPage(app, context, consents);

  inOrg.get('/me/integrationConnections', ({ caller }) =>
    connectionsOf(context, caller.orgId, caller.userId),
  );
  inOrg.post('/integrations/:id/connect', (call) => {
    const integration = appIn(call);
    if (!isConnectable(integration)) {
      throw new HttpError(409, 'This app is not enabled for your organization.');
    }
    const token = newToken();
    const { orgId, userId } = call.caller;
    consents.set(token, { orgId, userId, integrationId: integration.id });
    return { connectUrl: `${context.url}${DEMO_APP_PAGE}?request=${token}` };
  });
  inOrg.delete('/integrations/:id/connections/:connectionId', disconnect);
}

function disconnect({ context, caller, params, publish }: Call<'id' | 'connectionId'>): void {
  found(
    context.db.get(
      'DELETE FROM app_connections WHERE id = ? AND integration_id = ? AND user_id = ? RETURNING id',
      params.connectionId,
      params.id,
      caller.userId,
    ),
    'This account is no longer connected.',
  );
  publish({ userIds: [caller.userId] }, { type: 'IntegrationConnectionChanged', integrationId: params.id });
}
