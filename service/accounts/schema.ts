import { Migration } from '../core/database';

/**
 * A person signs in; in each org they are a user of their own. What the client reads of an org or a
 * user lies in `record` as JSON, what the service looks things up by in columns beside it.
 */
export const accountMigrations: readonly Migration[] = [
  {
    name: 'accounts',
    sql: `
      CREATE TABLE settings (key TEXT PRIMARY KEY, value TEXT NOT NULL);
      CREATE TABLE orgs (id TEXT PRIMARY KEY, stytch_id TEXT NOT NULL UNIQUE, record TEXT NOT NULL);
      CREATE TABLE persons (id TEXT PRIMARY KEY, email TEXT NOT NULL UNIQUE COLLATE NOCASE, password_hash TEXT);
      CREATE TABLE users (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        person_id TEXT NOT NULL REFERENCES persons (id),
        record TEXT NOT NULL,
        removed_at TEXT
      );
      CREATE INDEX users_by_org ON users (org_id);
      CREATE INDEX users_by_person ON users (person_id);
      CREATE TABLE sessions (
        id TEXT PRIMARY KEY,
        user_id TEXT NOT NULL REFERENCES users (id),
        created_at TEXT NOT NULL,
        revoked_at TEXT
      );
    `,
  },
];
