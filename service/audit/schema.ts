import { Migration } from '../core/database';

export const auditMigrations: readonly Migration[] = [
  {
    name: 'audit',
    sql: `
      CREATE TABLE sign_in_events (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        user_id TEXT NOT NULL,
        -- What the person was called then.
        name TEXT NOT NULL,
        event_type TEXT NOT NULL,
        status TEXT NOT NULL,
        happened_at TEXT NOT NULL,
        ip_address TEXT NOT NULL,
        location TEXT NOT NULL,
        -- What the search looks in, in small letters.
        words TEXT NOT NULL
      );
      CREATE INDEX sign_in_events_by_time ON sign_in_events (org_id, happened_at);
      CREATE TABLE file_events (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        user_id TEXT NOT NULL,
        name TEXT NOT NULL,
        action TEXT NOT NULL,
        file_id TEXT NOT NULL,
        file_name TEXT NOT NULL,
        former_file_name TEXT,
        -- The chat, or NULL and the path of the library's folder.
        chat_id TEXT,
        folder TEXT,
        former_chat_id TEXT,
        former_folder TEXT,
        is_linked_copy INTEGER NOT NULL,
        status TEXT NOT NULL,
        happened_at TEXT NOT NULL,
        ip_address TEXT NOT NULL,
        words TEXT NOT NULL
      );
      CREATE INDEX file_events_by_time ON file_events (org_id, happened_at);
      CREATE INDEX file_events_by_file ON file_events (file_id, happened_at);
    `,
  },
];
