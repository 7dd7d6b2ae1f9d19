/*
 * Tells an org's users that one of its apps was created or changed. The users are split by one
 * permission: those who may update apps get the whole app, the others get it without the address
 * of its bot.
 */
import type { IntegrationSocketMessage } from '@common/protocol/integration-records';
import type { Integration } from '@common/protocol/org-records';

import { permissionsOf } from '../accounts/rights';
import { Work, tellUsers } from '../core/work';
import { usersOfOrg } from '../people/users';
import { integrationOf } from './integrations';

/** Where the service calls a bot is only the business of those who manage apps. */
export const withoutAddress = (app: Integration): Integration =>
  app.configuration ? { ...app, configuration: { ...app.configuration, botEndpointUrl: undefined } } : app;

export function tellOfIntegration(
  work: Work,
  orgId: string,
  integrationId: string,
  type: 'IntegrationCreated' | 'IntegrationUpdated',
): void {
  // Reads the app from the store, so callers have to save their change before they tell of it.
  const app = integrationOf(work.context, orgId, integrationId);
  const { managers, others } = audiences(work, orgId);
  tellUsers(work, managers, eventOf(type, app));
  tellUsers(work, others, eventOf(type, withoutAddress(app)));
}

export const tellManagers = (work: Work, orgId: string, event: IntegrationSocketMessage): void =>
  tellUsers(work, audiences(work, orgId).managers, event);

/**
 * Both records have a field called type. The event keeps that name for its own kind and carries
 * the app's as integrationType.
 */
const eventOf = (
  type: 'IntegrationCreated' | 'IntegrationUpdated',
  {
    id,
    type: integrationType,
    name,
    icon,
    status,
    configuration,
    catalogEntryId,
    slashCommands,
    botUser,
  }: Integration,
): IntegrationSocketMessage => ({
  type,
  integrationId: id,
  integrationType,
  name,
  icon,
  status,
  configuration,
  catalogEntryId,
  slashCommands,
  botUser,
});

function audiences({ context }: Work, orgId: string) {
  // groupBy makes no entry for a group without users, so the defaults turn a missing one into an
  // empty list.
  const { managers = [], others = [] } = Object.groupBy(usersOfOrg(context, orgId), (user) =>
    permissionsOf(user).includes('halvio.integration|update') ? 'managers' : 'others',
  );
  return { managers: managers.map(({ id }) => id), others: others.map(({ id }) => id) };
}
