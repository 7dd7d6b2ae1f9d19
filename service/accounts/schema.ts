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
      CREATE TABLE orgs (
        id TEXT PRIMARY KEY,
        stytch_id TEXT NOT NULL UNIQUE,
        version INTEGER NOT NULL DEFAULT 1,
        record TEXT NOT NULL,
        security_policy TEXT NOT NULL
      );
      CREATE TABLE persons (
        id TEXT PRIMARY KEY,
        email TEXT NOT NULL UNIQUE COLLATE NOCASE,
        password_hash TEXT,
        settings TEXT NOT NULL DEFAULT '{}'
      );
      CREATE TABLE users (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        -- None for bots.
        person_id TEXT REFERENCES persons (id),
        -- Connected users: the same person's user in their own org.
        home_user_id TEXT REFERENCES users (id),
        version INTEGER NOT NULL DEFAULT 1,
        record TEXT NOT NULL,
        presence TEXT NOT NULL DEFAULT 'Active',
        -- Where the person went last from this org, when that is an org they visit.
        last_used_org_id TEXT REFERENCES orgs (id),
        last_signed_in_at TEXT,
        removed_at TEXT
      );
      CREATE INDEX users_by_org ON users (org_id);
      CREATE INDEX users_by_person ON users (person_id);
      -- The member is who signed in, the user who acts: another one only in a connected org.
      CREATE TABLE sessions (
        id TEXT PRIMARY KEY,
        member_id TEXT NOT NULL REFERENCES users (id),
        user_id TEXT NOT NULL REFERENCES users (id),
        primary_factor TEXT NOT NULL,
        created_at TEXT NOT NULL,
        active_at TEXT NOT NULL,
        revoked_at TEXT
      );
    `,
  },
  {
    name: 'mailed-links',
    sql: `
      CREATE TABLE mailed_links (
        token_hash TEXT PRIMARY KEY,
        purpose TEXT NOT NULL,
        subject TEXT NOT NULL,
        expires_at TEXT NOT NULL,
        used_at TEXT
      );
    `,
  },
  {
    name: 'second-factors',
    sql: `
      CREATE TABLE second_factors (
        id TEXT PRIMARY KEY,
        member_id TEXT NOT NULL REFERENCES users (id),
        method TEXT NOT NULL,
        content TEXT NOT NULL,
        name TEXT,
        added_at TEXT NOT NULL
      );
      CREATE INDEX second_factors_by_member ON second_factors (member_id);
      -- The second factors that a person has proved in a session, also in orgs where it was before.
      CREATE TABLE given_factors (
        session_id TEXT NOT NULL REFERENCES sessions (id),
        member_id TEXT NOT NULL REFERENCES users (id),
        method TEXT NOT NULL,
        PRIMARY KEY (session_id, member_id, method)
      );
      ALTER TABLE users ADD COLUMN default_mfa_method TEXT;
      -- Set while a second factor is missing.
      ALTER TABLE sessions ADD COLUMN is_half_finished INTEGER NOT NULL DEFAULT 0;
    `,
  },
  {
    // Each org has its own members, who may have other passwords elsewhere.
    name: 'passwords of members',
    sql: `
      ALTER TABLE users ADD COLUMN password_hash TEXT;
      UPDATE users SET password_hash = (SELECT password_hash FROM persons WHERE persons.id = person_id)
        WHERE home_user_id IS NULL;
      ALTER TABLE persons DROP COLUMN password_hash;
    `,
  },
  {
    // New orgs and members are there before anybody has set them up.
    name: 'registration',
    sql: `
      ALTER TABLE orgs ADD COLUMN is_registered INTEGER NOT NULL DEFAULT 1;
      ALTER TABLE users ADD COLUMN is_registered INTEGER NOT NULL DEFAULT 1;
    `,
  },
  {
    // The first session of a login, from which people go on to their other orgs. All of them end together.
    name: 'logins',
    sql: `
      ALTER TABLE sessions ADD COLUMN login_id TEXT;
      UPDATE sessions SET login_id = id;
    `,
  },
  {
    // The org's own provider by which the person has signed in. Nobody knows it of earlier sessions.
    name: 'providers of sessions',
    sql: 'ALTER TABLE sessions ADD COLUMN provider_id TEXT;',
  },
  {
    // Sessions that have ended stay, so that those of a login or a person would be looked for among ever more.
    name: 'sessions by login and member',
    sql: `
      CREATE INDEX sessions_by_login ON sessions (login_id);
      CREATE INDEX sessions_by_member ON sessions (member_id);
    `,
  },
];
