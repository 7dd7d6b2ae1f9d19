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
  {
    name: 'call rooms',
    sql: `
      CREATE TABLE call_rooms (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        name TEXT,
        type TEXT NOT NULL,
        audience TEXT NOT NULL,
        allows_visitors INTEGER NOT NULL,
        created_by TEXT NOT NULL REFERENCES users (id),
        created_at TEXT NOT NULL,
        revoked_at TEXT
      );
      CREATE INDEX call_rooms_by_org ON call_rooms (org_id) WHERE revoked_at IS NULL;

      -- People without an account, each with the one knock that their registration is good for.
      CREATE TABLE call_visitors (
        id TEXT PRIMARY KEY,
        room_id TEXT NOT NULL REFERENCES call_rooms (id),
        name TEXT NOT NULL,
        request_id TEXT UNIQUE,
        outcome TEXT,
        expires_at TEXT NOT NULL,
        -- The call that somebody has let them into.
        call_id TEXT REFERENCES calls (id)
      );
      CREATE INDEX call_visitors_by_room ON call_visitors (room_id, outcome);
      CREATE INDEX waiting_visitors ON call_visitors (expires_at);

      ALTER TABLE calls ADD COLUMN room_id TEXT REFERENCES call_rooms (id);
      ALTER TABLE calls ALTER COLUMN chat_id DROP NOT NULL;
      ALTER TABLE calls ALTER COLUMN message_id DROP NOT NULL;
      CREATE UNIQUE INDEX running_room_calls ON calls (room_id) WHERE ended_at IS NULL;
      ALTER TABLE call_participants ADD COLUMN entered_at TEXT NOT NULL DEFAULT '';

      -- Visitors have lines too, but are no users. Whoever is in a call at this moment joins again.
      DROP TABLE call_lines;
      CREATE TABLE call_lines (
        session_id TEXT PRIMARY KEY,
        call_id TEXT NOT NULL REFERENCES calls (id),
        user_id TEXT NOT NULL,
        sign_in_id TEXT,
        joined_at INTEGER NOT NULL
      );
    `,
  },
  {
    name: 'paths of call media',
    sql: `
      -- Whether pictures and sound run over the browsers or over the server. Calls that run already have no server.
      ALTER TABLE calls ADD COLUMN media_path TEXT;
      UPDATE calls SET media_path = 'browsers';
    `,
  },
  {
    name: 'visitors who wait for a member',
    sql: `
      -- Since when a call has only visitors in it.
      ALTER TABLE calls ADD COLUMN deserted_at TEXT;
    `,
  },
];
