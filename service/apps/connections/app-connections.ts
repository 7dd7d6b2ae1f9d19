import { randomUUID } from 'node:crypto';

import type { IntegrationConnection, IntegrationConnections } from '@common/protocol/integration-records';
import type { Integration } from '@common/protocol/org-records';

import { ServiceContext } from '../../core/context';
import { integrationsOf } from '../integrations';

export const isConnectable = ({ type, status }: Integration): boolean =>
  type === 'OAuthApp' && status === 'Enabled';

/** The apps that people of the org can link with an account of their own, and this user's accounts there. */
export function connectionsOf(
  context: ServiceContext,
  orgId: string,
  userId: string,
): IntegrationConnections[] {
  return integrationsOf(context, orgId)
    .filter(isConnectable)
    .map(({ id, name, description, icon }) => ({
      integrationId: id,
      name,
      description,
      icon,
      connections: context.db
        .all<Omit<IntegrationConnection, 'status'>>(
          `SELECT id AS connectionId, account_label AS externalAccountLabel, connected_at AS connectedAt
           FROM app_connections WHERE integration_id = ? AND user_id = ? ORDER BY connected_at`,
          id,
          userId,
        )
        .map((connection) => ({ ...connection, status: 'Active' })),
    }));
}

/** Links an account. Tells whether that worked: each person has one account at an app. */
export function connect(
  { db }: ServiceContext,
  integrationId: string,
  userId: string,
  accountLabel: string,
): boolean {
  const current = db.get<{ label: string }>(
    'SELECT account_label AS label FROM app_connections WHERE integration_id = ? AND user_id = ?',
    integrationId,
    userId,
  );
  if (!current) {
    db.run(
      `INSERT INTO app_connections (id, integration_id, user_id, account_label, connected_at)
       VALUES (?, ?, ?, ?, ?)`,
      randomUUID(),
      integrationId,
      userId,
      accountLabel,
      new Date().toISOString(),
    );
  }
  return !current || current.label === accountLabel;
}
