import type { User, UserStatus } from '@common/protocol/people-records';

import type { ServiceContext } from '../core/context';
import { Database } from '../core/database';
import type { UserProfile } from './users';

declare module '../core/context' {
  interface ServiceContext {
    readonly userCache: UserCache;
  }
}

interface UserRow {
  readonly id: string;
  readonly version: number;
  readonly record: string;
  readonly removed_at: string | null;
  readonly photo_version: number | null;
  readonly status: string | null;
  readonly associations: string;
  /** Whether no connection of this visitor lets people see nicknames. */
  readonly hides_nickname: number;
  readonly is_in_call: number;
}

/** The most users who are kept in memory, where they take some 50 MB. */
const MOST_KEPT = 50_000;

/** The tables that users are read from. */
const SOURCES = {
  users: { columns: 'version, record, removed_at', key: 'id' },
  pictures: { columns: 'version', key: 'owner_id' },
  user_statuses: { columns: 'record, ended_at', key: 'user_id' },
  connection_visits: { columns: 'connection_id', key: 'user_id' },
  external_connections: { columns: 'record' },
  call_participants: { columns: 'status', key: 'user_id' },
};

const SELECT_USERS = `
  SELECT users.id, users.version, users.record, users.removed_at, pictures.version AS photo_version,
    (SELECT record FROM user_statuses WHERE user_id = users.id AND ended_at IS NULL) AS status,
    (SELECT json_group_array(json_object('externalConnectionId', connection_id))
     FROM connection_visits WHERE user_id = users.id) AS associations,
    home_user_id IS NOT NULL AND NOT EXISTS (
      SELECT 1 FROM connection_visits JOIN external_connections ON external_connections.id = connection_id
      WHERE user_id = users.id AND external_connections.record ->> 'allowNicknames') AS hides_nickname,
    EXISTS (SELECT 1 FROM call_participants WHERE user_id = users.id AND status = 'Active') AS is_in_call
  FROM users LEFT JOIN pictures ON pictures.owner_id = users.id`;

/**
 * Users as clients read them, kept until something about them changes: whoever searches or picks people reads everybody
 * in the org, and in a big one that held up all others.
 */
export class UserCache {
  private readonly known = new Map<string, User>();

  constructor(db: Database) {
    db.follow('users_changed', SOURCES, (userId) =>
      userId ? this.known.delete(userId) : this.known.clear(),
    );
  }

  /** Those of the ids that exist, in their order. */
  of(context: ServiceContext, ids: ReadonlySet<string>): User[] {
    // Until the service listens, it doesn't know the address that pictures get.
    if (!context.url || this.known.size > MOST_KEPT) {
      this.known.clear();
    }
    const missing = [...ids].filter((id) => !this.known.has(id));
    if (missing.length > 0) {
      const rows = context.db.all<UserRow>(
        `${SELECT_USERS} WHERE users.id IN (SELECT value FROM json_each(?))`,
        JSON.stringify(missing),
      );
      rows.forEach((row) => this.known.set(row.id, toUser(context, row)));
    }
    return [...ids].flatMap((id) => this.known.get(id) ?? []);
  }
}

function toUser({ url }: ServiceContext, row: UserRow): User {
  return {
    ...(JSON.parse(row.record) as UserProfile),
    ...(row.hides_nickname && { nickname: undefined }),
    id: row.id,
    rowVersion: String(row.version),
    isActive: row.removed_at === null,
    isInCall: row.is_in_call === 1,
    ...(row.photo_version !== null && {
      photoUrl: `${url}/pictures/${row.id}`,
      photoVersion: row.photo_version,
    }),
    currentStatus: row.status ? (JSON.parse(row.status) as UserStatus) : null,
    ...(row.associations !== '[]' && { connectedUserAssociations: JSON.parse(row.associations) }),
  };
}
