/*
 * Sets up the tables for members, visits, amendments and activities of connections, and fills the
 * first two from connections that are active already. The visits have to be filled first, because
 * the members are derived from them.
 */
import { Migration } from '../core/database';

/**
 * Makes a random version 4 UUID within SQLite, since the rows come from a single INSERT ...
 * SELECT. Each byte gives two hex digits, so 4, 2 and 6 bytes make the groups of 8, 4 and 12. The
 * two groups between drop one of their four digits for the fixed 4 and a. hex writes capitals,
 * hence lower.
 */
const NEW_ID = `lower(hex(randomblob(4)) || '-' || hex(randomblob(2)) || '-4' || substr(hex(randomblob(2)), 2) || '-a'
  || substr(hex(randomblob(2)), 2) || '-' || hex(randomblob(6)))`;

/**
 * In connection_members, user_id is the person's user in the invited org; in connection_visits it
 * is their account in the host org, whose home_user_id leads to the former. The partial index
 * allows one present membership per person and connection, beside any number of ended ones.
 */
export const connectionMigrations: readonly Migration[] = [
  {
    name: 'connected orgs',
    sql: `
      -- Who of the invited org takes part, by their user there.
      CREATE TABLE connection_members (
        id TEXT PRIMARY KEY,
        connection_id TEXT NOT NULL REFERENCES external_connections (id),
        user_id TEXT NOT NULL REFERENCES users (id),
        created_at TEXT NOT NULL,
        ended_at TEXT
      );
      CREATE UNIQUE INDEX connection_members_now ON connection_members (connection_id, user_id)
        WHERE ended_at IS NULL;
      -- The connections through which somebody is a user of the host org now.
      CREATE TABLE connection_visits (
        user_id TEXT NOT NULL REFERENCES users (id),
        connection_id TEXT NOT NULL REFERENCES external_connections (id),
        PRIMARY KEY (user_id, connection_id)
      ) WITHOUT ROWID;
      CREATE TABLE connection_amendments (
        id TEXT PRIMARY KEY,
        connection_id TEXT NOT NULL REFERENCES external_connections (id),
        status TEXT NOT NULL,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        user_id TEXT NOT NULL REFERENCES users (id),
        proposed_at TEXT NOT NULL,
        data TEXT NOT NULL
      );
      CREATE INDEX connection_amendments_by_connection ON connection_amendments (connection_id, proposed_at);
      CREATE TABLE connection_activities (
        id TEXT PRIMARY KEY,
        connection_id TEXT NOT NULL REFERENCES external_connections (id),
        activity TEXT NOT NULL,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        user_id TEXT NOT NULL REFERENCES users (id),
        happened_at TEXT NOT NULL,
        amendment_id TEXT REFERENCES connection_amendments (id),
        data TEXT
      );
      CREATE INDEX connection_activities_by_connection ON connection_activities (connection_id, happened_at);

      -- Until now every user from a connected org counted as one of its members.
      INSERT INTO connection_visits (user_id, connection_id)
        SELECT users.id, connection.id FROM external_connections AS connection
          JOIN users ON users.org_id = connection.org_id
          JOIN users AS home ON home.id = users.home_user_id AND home.org_id = external_org_id
        WHERE connection.record ->> 'connectionStatus' = 'Active' AND users.removed_at IS NULL;
      INSERT INTO connection_members (id, connection_id, user_id, created_at)
        SELECT ${NEW_ID}, connection_id, home_user_id, strftime('%Y-%m-%dT%H:%M:%fZ')
        FROM connection_visits JOIN users ON users.id = user_id;
    `,
  },
];
