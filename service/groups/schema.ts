/*
 * Creates the tables for user groups and for their members, with an index for each direction of
 * lookup that the primary keys don't cover.
 */
import { Migration } from '../core/database';

/**
 * The pair of group and user is the key, so inserting a present member again fails. The members
 * table keeps its implicit rowid, by which memberIdsOfGroup sorts.
 */
export const groupMigrations: readonly Migration[] = [
  {
    name: 'user-groups',
    sql: `
      CREATE TABLE user_groups (
        id TEXT PRIMARY KEY,
        org_id TEXT NOT NULL REFERENCES orgs (id),
        version INTEGER NOT NULL DEFAULT 1,
        name TEXT NOT NULL,
        group_type TEXT NOT NULL,
        icon_emoji TEXT,
        icon_color INTEGER,
        -- The role or the connected org that a derived group follows.
        derived_from TEXT
      );
      CREATE INDEX user_groups_by_org ON user_groups (org_id);
      CREATE TABLE user_group_members (
        group_id TEXT NOT NULL REFERENCES user_groups (id) ON DELETE CASCADE,
        user_id TEXT NOT NULL REFERENCES users (id),
        PRIMARY KEY (group_id, user_id)
      );
      CREATE INDEX user_group_members_by_user ON user_group_members (user_id);
    `,
  },
];
