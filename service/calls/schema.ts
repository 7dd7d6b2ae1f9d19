import { Migration } from '../core/database';

export const callMigrations: readonly Migration[] = [
  {
    name: 'calls',
    sql: `
      CREATE TABLE calls (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        chat_id TEXT NOT NULL REFERENCES chats (id),
        session_id TEXT NOT NULL UNIQUE,
        type TEXT NOT NULL,
        -- The message that shows the call in its chat.
        message_id TEXT NOT NULL,
        started_at TEXT NOT NULL,
        ended_at TEXT,
        peak INTEGER NOT NULL DEFAULT 0
      );
      CREATE INDEX calls_by_chat ON calls (chat_id, started_at);
      -- A chat has one call at a time.
      CREATE UNIQUE INDEX running_calls ON calls (chat_id) WHERE ended_at IS NULL;

      CREATE TABLE call_participants (
        call_id TEXT NOT NULL REFERENCES calls (id),
        user_id TEXT NOT NULL REFERENCES users (id),
        status TEXT NOT NULL,
        is_invitee INTEGER NOT NULL DEFAULT 0,
        -- Who rings them, and when that ends.
        rung_by TEXT,
        rings_until TEXT,
        PRIMARY KEY (call_id, user_id)
      );
      CREATE INDEX people_in_calls ON call_participants (user_id) WHERE status = 'Active';
      CREATE INDEX ringing_people ON call_participants (rings_until) WHERE status = 'Ringing';

      -- The open sessions of people in calls, so that they can come back after a restart.
      CREATE TABLE call_lines (
        session_id TEXT PRIMARY KEY,
        call_id TEXT NOT NULL REFERENCES calls (id),
        user_id TEXT NOT NULL REFERENCES users (id),
        sign_in_id TEXT NOT NULL,
        joined_at INTEGER NOT NULL
      );
    `,
  },
  {
    name: 'call backgrounds',
    sql: `
      CREATE TABLE call_backgrounds (
        id TEXT PRIMARY KEY,
        -- A person or an org.
        owner_id TEXT NOT NULL,
        name TEXT NOT NULL,
        mime_type TEXT NOT NULL,
        content BLOB NOT NULL,
        thumbnail BLOB
      );
      CREATE INDEX call_backgrounds_by_owner ON call_backgrounds (owner_id);
    `,
  },
];
