/*
 * Extends the integrations table and adds tables for webhooks and for people's linked accounts,
 * then adjusts some app records that are already stored. Both new tables cascade from
 * integrations, so where foreign keys are enforced, deleting an app takes its webhooks and
 * connections with it.
 */
import { Migration } from '../core/database';

/**
 * The integrations table must exist before the first step, which alters it. Its unique index still
 * lets many apps have no token, since SQLite treats NULLs as distinct. In app_connections a person
 * appears once per app at most, so counting rows counts people.
 */
export const appMigrations: readonly Migration[] = [
  {
    name: 'apps',
    sql: `
      ALTER TABLE integrations ADD COLUMN token_hash TEXT;
      -- Encrypted, because requests to the bot are signed with it.
      ALTER TABLE integrations ADD COLUMN signing_secret TEXT;
      CREATE UNIQUE INDEX integrations_by_token ON integrations (token_hash);
      CREATE TABLE webhooks (
        id TEXT PRIMARY KEY,
        integration_id TEXT NOT NULL REFERENCES integrations (id) ON DELETE CASCADE,
        record TEXT NOT NULL
      );
      CREATE INDEX webhooks_by_integration ON webhooks (integration_id);
      -- The demo's bot answers at an address, as every other one does.
      UPDATE integrations SET record = json_set(record, '$.catalogEntryId', json('null'),
          '$.configuration.botEndpointUrl', 'https://deploy-bot.example/api/bot')
        WHERE record ->> 'catalogEntryId' = 'deploy-bot';
    `,
  },
  {
    name: 'accounts at apps',
    sql: `
      CREATE TABLE app_connections (
        id TEXT PRIMARY KEY,
        integration_id TEXT NOT NULL REFERENCES integrations (id) ON DELETE CASCADE,
        user_id TEXT NOT NULL REFERENCES users (id),
        account_label TEXT NOT NULL,
        connected_at TEXT NOT NULL,
        UNIQUE (integration_id, user_id)
      );
    `,
  },
  {
    name: 'account app of the catalog',
    sql: `
      UPDATE integrations SET record = json_set(record, '$.catalogEntryId', 'timesheets')
        WHERE record ->> 'type' = 'OAuthApp' AND record ->> 'name' = 'Timesheets';
    `,
  },
];
