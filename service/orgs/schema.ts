import { Migration } from '../core/database';

export const orgMigrations: readonly Migration[] = [
  {
    name: 'orgs',
    sql: `
      CREATE TABLE external_connections (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        external_org_id TEXT REFERENCES orgs (id),
        initiated_by TEXT NOT NULL REFERENCES users (id),
        record TEXT NOT NULL
      );
      CREATE TABLE integrations (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        bot_user_id TEXT REFERENCES users (id),
        record TEXT NOT NULL
      );
      CREATE TABLE custom_emojis (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        name TEXT NOT NULL,
        keywords TEXT NOT NULL DEFAULT '[]',
        -- A data URL, as clients send and take it.
        image_data TEXT NOT NULL,
        created_by TEXT REFERENCES users (id),
        UNIQUE (org_id, name)
      );
    `,
  },
  {
    name: 'emoji packs',
    sql: `
      CREATE TABLE org_emoji_packs (
        org_id TEXT NOT NULL REFERENCES orgs (id),
        pack_id TEXT NOT NULL,
        enabled_at TEXT NOT NULL,
        enabled_by TEXT NOT NULL REFERENCES users (id),
        PRIMARY KEY (org_id, pack_id)
      );
    `,
  },
  {
    name: 'identity providers',
    sql: `
      CREATE TABLE identity_providers (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        record TEXT NOT NULL
      );
    `,
  },
  {
    name: 'secrets of identity providers',
    sql: `
      -- Encrypted.
      ALTER TABLE identity_providers ADD COLUMN client_secret TEXT;
      -- No choice of the clients.
      UPDATE orgs SET security_policy = json_set(security_policy, '$.mobileAppInactivityTimeoutSeconds', 2592000)
      WHERE security_policy ->> 'mobileAppInactivityTimeoutSeconds' = 0;
    `,
  },
  {
    name: 'former names of emoji',
    sql: `
      -- Older messages and reactions go on using them.
      CREATE TABLE former_emoji_names (
        org_id TEXT NOT NULL REFERENCES orgs (id),
        name TEXT NOT NULL,
        emoji_id TEXT NOT NULL REFERENCES custom_emojis (id) ON DELETE CASCADE,
        PRIMARY KEY (org_id, name)
      );
      CREATE INDEX former_names_by_emoji ON former_emoji_names (emoji_id);
    `,
  },
];
