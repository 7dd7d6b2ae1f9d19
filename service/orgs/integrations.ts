import type { Integration } from '@client/core/records/org-records';

import { ServiceContext } from '../core/context';
import { Endpoints } from '../core/endpoints';
import { userById } from '../people/users';

interface IntegrationRow {
  readonly id: string;
  readonly bot_user_id: string | null;
  readonly record: string;
}

/** The apps of the org. */
export function integrationRoutes(on: Endpoints): void {
  on.get('/integrations', ({ context, caller }) => integrationsOf(context, caller.orgId));
}

export function integrationsOf(context: ServiceContext, orgId: string): Integration[] {
  return context.db
    .all<IntegrationRow>('SELECT * FROM integrations WHERE org_id = ? ORDER BY rowid', orgId)
    .map((row) => toIntegration(context, row));
}

function toIntegration(context: ServiceContext, row: IntegrationRow): Integration {
  const bot = row.bot_user_id ? userById(context, row.bot_user_id) : undefined;
  return {
    ...(JSON.parse(row.record) as Omit<Integration, 'id'>),
    id: row.id,
    ...(bot && {
      botUser: {
        userId: bot.id,
        name: bot.fullName ?? '',
        photoUrl: bot.photoUrl,
        avatarColor: bot.avatarColor,
      },
    }),
  };
}
