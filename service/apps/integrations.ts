import { randomUUID } from 'node:crypto';

import type { BotConfiguration } from '@common/protocol/integration-records';
import type { Integration, SlashCommand } from '@common/protocol/org-records';

import { ServiceContext } from '../core/context';
import { found } from '../core/http-error';
import { userById } from '../people/users';

interface IntegrationRow {
  readonly id: string;
  readonly bot_user_id: string | null;
  readonly record: string;
}

/** The part of an app that is stored as JSON. It never holds a secret. */
export type IntegrationProfile = Omit<
  Integration,
  'id' | 'rowVersion' | 'botUser' | 'slashCommands' | 'connectionCount'
>;

export function integrationsOf(context: ServiceContext, orgId: string): Integration[] {
  return context.db
    .all<IntegrationRow>('SELECT * FROM integrations WHERE org_id = ? ORDER BY rowid', orgId)
    .map((row) => toIntegration(context, row));
}

/** An app of the org; 404 if there is none with this id. */
export function integrationOf(context: ServiceContext, orgId: string, id: string): Integration {
  const row = context.db.get<IntegrationRow>(
    'SELECT * FROM integrations WHERE org_id = ? AND id = ?',
    orgId,
    id,
  );
  return toIntegration(context, found(row, 'There is no such app.'));
}

export function insertIntegration(
  { db }: ServiceContext,
  orgId: string,
  profile: Omit<IntegrationProfile, 'createdAt' | 'updatedAt'>,
  botUserId?: string,
): string {
  const id = randomUUID();
  const now = new Date().toISOString();
  db.run(
    'INSERT INTO integrations (id, org_id, bot_user_id, record) VALUES (?, ?, ?, ?)',
    id,
    orgId,
    botUserId ?? null,
    JSON.stringify({ ...profile, createdAt: now, updatedAt: now } satisfies IntegrationProfile),
  );
  return id;
}

/** Replaces the given fields as a whole. */
export function changeIntegration(
  { db }: ServiceContext,
  id: string,
  changes: Partial<IntegrationProfile>,
): void {
  const row = found(db.get<IntegrationRow>('SELECT * FROM integrations WHERE id = ?', id));
  const profile = JSON.parse(row.record) as IntegrationProfile;
  db.run(
    'UPDATE integrations SET record = ? WHERE id = ?',
    JSON.stringify({ ...profile, ...changes, updatedAt: new Date().toISOString() }),
    id,
  );
}

export const configurationOfBot = ({ type, configuration }: Integration): BotConfiguration | undefined =>
  type === 'Bot' ? { ...configuration, type } : undefined;

/** The commands that the app offers as long as it is enabled. */
export const commandsOf = (app: Integration): readonly SlashCommand[] =>
  configurationOfBot(app)?.slashCommands ?? [];

/** How many people have linked an account of theirs with the app. */
const connectionsWith = ({ db }: ServiceContext, id: string): number =>
  db.get<{ count: number }>('SELECT count(*) AS count FROM app_connections WHERE integration_id = ?', id)
    ?.count ?? 0;

function toIntegration(context: ServiceContext, row: IntegrationRow): Integration {
  const bot = row.bot_user_id ? userById(context, row.bot_user_id) : undefined;
  const app: Integration = { ...(JSON.parse(row.record) as IntegrationProfile), id: row.id };
  return {
    ...app,
    ...(app.type === 'OAuthApp' && { connectionCount: connectionsWith(context, row.id) }),
    slashCommands: commandsOf(app),
    ...(bot && {
      botUser: {
        userId: bot.id,
        name: bot.fullName ?? '',
        // Clients know a new photo only by its address.
        photoUrl: bot.photoUrl && `${bot.photoUrl}?version=${bot.photoVersion}`,
        avatarColor: bot.avatarColor,
      },
    }),
  };
}
