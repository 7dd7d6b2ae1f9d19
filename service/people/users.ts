import { isOutsider } from '@common/people/is-outsider';
import type { MemberPerson } from '@common/protocol/chat-records';
import type { User, UserStatus } from '@common/protocol/people-records';
import type { PeopleSocketMessage } from '@common/protocol/people-socket-events';

import { ServiceContext } from '../core/context';
import { found } from '../core/http-error';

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

/** The part of a user that is stored as JSON. The rest of their record comes from other columns. */
export type UserProfile = Omit<
  User,
  | 'id'
  | 'rowVersion'
  | 'isActive'
  | 'photoUrl'
  | 'photoVersion'
  | 'currentStatus'
  | 'connectedUserAssociations'
  | 'isInCall'
>;

const HIDES_NICKNAME = `
  home_user_id IS NOT NULL AND NOT EXISTS (
    SELECT 1 FROM connection_visits JOIN external_connections ON external_connections.id = connection_id
    WHERE user_id = users.id AND external_connections.record ->> 'allowNicknames')`;

const SELECT_USERS = `
  SELECT users.id, users.version, users.record, users.removed_at, pictures.version AS photo_version,
    (SELECT record FROM user_statuses WHERE user_id = users.id AND ended_at IS NULL) AS status,
    (SELECT json_group_array(json_object('externalConnectionId', connection_id))
     FROM connection_visits WHERE user_id = users.id) AS associations,
    ${HIDES_NICKNAME} AS hides_nickname,
    EXISTS (SELECT 1 FROM call_participants WHERE user_id = users.id AND status = 'Active') AS is_in_call
  FROM users LEFT JOIN pictures ON pictures.owner_id = users.id`;

/** Users in the order of the ids, with `isActive` set to false for removed ones. */
export function usersByIds(context: ServiceContext, ids: Iterable<string>): User[] {
  const rows = context.db.all<UserRow>(
    `${SELECT_USERS} WHERE users.id IN (SELECT value FROM json_each(?))`,
    JSON.stringify([...ids]),
  );
  const users = new Map(rows.map((row) => [row.id, toUser(context, row)]));
  return [...new Set(ids)].flatMap((id) => users.get(id) ?? []);
}

/** What memberships tell of their people. */
export function memberPeople({ db }: ServiceContext, ids: Iterable<string>): Map<string, MemberPerson> {
  const rows = db.all<Pick<UserRow, 'id' | 'record' | 'removed_at' | 'hides_nickname'>>(
    `SELECT id, record, removed_at, ${HIDES_NICKNAME} AS hides_nickname
     FROM users WHERE id IN (SELECT value FROM json_each(?))`,
    JSON.stringify([...ids]),
  );
  return new Map(
    rows.map(({ id, record, removed_at, hides_nickname }) => {
      const { firstName, lastName, nickname, email, status, userType } = JSON.parse(record) as UserProfile;
      const isActive = removed_at === null;
      const shownName = hides_nickname ? undefined : nickname;
      return [id, { id, firstName, lastName, nickname: shownName, email, status, isActive, userType }];
    }),
  );
}

export function userById(context: ServiceContext, id: string): User | undefined {
  return usersByIds(context, [id])[0];
}

/** Everybody who belongs to the org now, bots included. */
export function usersOfOrg(context: ServiceContext, orgId: string): User[] {
  return context.db
    .all<UserRow>(
      `${SELECT_USERS} WHERE users.org_id = ? AND users.removed_at IS NULL ORDER BY users.rowid`,
      orgId,
    )
    .map((row) => toUser(context, row));
}

/** A current member of the org; 404 if there is none with this id. */
export function memberOf(context: ServiceContext, orgId: string, userId: string): User {
  return found(activeMembers(context, orgId, [userId])[0], 'There is no such person.');
}

/** The given users who are current members of the org. */
export function activeMembers(context: ServiceContext, orgId: string, userIds: readonly string[]): User[] {
  return context.db
    .all<UserRow>(
      // The plus sign keeps the database from going through the whole org for the sake of a few people.
      `${SELECT_USERS}
       WHERE +users.org_id = ? AND users.removed_at IS NULL AND users.id IN (SELECT value FROM json_each(?))`,
      orgId,
      JSON.stringify(userIds),
    )
    .map((row) => toUser(context, row));
}

/** Those who can look after something: neither apps nor people who haven't followed their invitation yet. */
export function joinedIds({ db }: ServiceContext, userIds: readonly string[]): string[] {
  return db
    .all<{ id: string }>(
      `SELECT id FROM users WHERE id IN (SELECT value FROM json_each(?))
       AND is_registered AND person_id IS NOT NULL AND removed_at IS NULL`,
      JSON.stringify(userIds),
    )
    .map(({ id }) => id);
}

export function userIdsOfOrg({ db }: ServiceContext, orgId: string): string[] {
  return db
    .all<{ id: string }>('SELECT id FROM users WHERE org_id = ? AND removed_at IS NULL', orgId)
    .map(({ id }) => id);
}

/** Everybody but the people of connected orgs. */
export const ownUserIdsOfOrg = ({ db }: ServiceContext, orgId: string): string[] =>
  db
    .all<{ id: string }>(
      'SELECT id FROM users WHERE org_id = ? AND removed_at IS NULL AND home_user_id IS NULL',
      orgId,
    )
    .map(({ id }) => id);

/** Who a user is at connected orgs, where they go by the same name. */
export const visitorsNamedAs = (
  { db }: ServiceContext,
  { id, fullName = '' }: User,
): { id: string; orgId: string }[] =>
  db.all(
    `SELECT id, org_id AS orgId FROM users WHERE home_user_id = ? AND record ->> 'fullName' = ?`,
    id,
    fullName,
  );

/** The regular members, without guests, people of connected orgs and bots. */
export const teammatesOf = (context: ServiceContext, orgId: string): User[] =>
  usersOfOrg(context, orgId).filter((user) => user.userType === 'Internal' && !isOutsider(user));

export const teammateIdsOf = (context: ServiceContext, orgId: string): string[] =>
  teammatesOf(context, orgId).map(({ id }) => id);

/** Changes fields of the stored profile; `null` clears a field. */
export function changeProfile(
  { db }: ServiceContext,
  userId: string,
  changes: { readonly [Field in keyof UserProfile]?: UserProfile[Field] | null },
): void {
  db.run(
    'UPDATE users SET record = json_patch(record, ?), version = version + 1 WHERE id = ?',
    JSON.stringify(changes),
    userId,
  );
}

/** Contains every field, because clients clear those that are missing. */
export function userUpdated(user: User): PeopleSocketMessage {
  const { id: userId, ...fields } = user;
  return { type: 'UserUpdated', userId, ...fields };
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
