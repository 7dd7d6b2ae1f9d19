import { Migration } from '../core/database';

export const peopleMigrations: readonly Migration[] = [
  {
    name: 'people',
    sql: `
      CREATE TABLE user_statuses (
        id TEXT PRIMARY KEY,
        user_id TEXT NOT NULL REFERENCES users (id),
        record TEXT NOT NULL,
        set_at TEXT NOT NULL,
        clear_after TEXT,
        ended_at TEXT,
        -- Ended statuses stay on offer until the person removes them.
        is_recent INTEGER NOT NULL DEFAULT 1
      );
      CREATE INDEX user_statuses_by_user ON user_statuses (user_id, ended_at);
      -- Faces and logos; the owner is a user or an org.
      CREATE TABLE pictures (
        owner_id TEXT PRIMARY KEY,
        version INTEGER NOT NULL,
        mime_type TEXT NOT NULL,
        content BLOB NOT NULL
      );
    `,
  },
  {
    name: 'app alerts',
    sql: `
      CREATE TABLE dismissed_app_alerts (
        person_id TEXT NOT NULL,
        alert_type TEXT NOT NULL,
        PRIMARY KEY (person_id, alert_type)
      );
    `,
  },
];
