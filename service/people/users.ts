import { isOutsider } from '@common/people/is-outsider';
import type { MemberPerson } from '@common/protocol/chat-records';
import type { User } from '@common/protocol/people-records';
import type { PeopleSocketMessage } from '@common/protocol/people-socket-events';

import { ServiceContext } from '../core/context';
import { found } from '../core/http-error';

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

/** Users in the order of the ids, with `isActive` set to false for removed ones. */
export const usersByIds = (context: ServiceContext, ids: Iterable<string>): User[] =>
  context.userCache.of(context, new Set(ids));

/** What memberships tell of a person. */
export const memberPerson = ({
  id,
  firstName,
  lastName,
  nickname,
  email,
  status,
  isActive,
  userType,
}: User): MemberPerson => ({ id, firstName, lastName, nickname, email, status, isActive, userType });

export function userById(context: ServiceContext, id: string): User | undefined {
  return usersByIds(context, [id])[0];
}

/** Everybody who belongs to the org now, bots included. */
export const usersOfOrg = (context: ServiceContext, orgId: string): User[] =>
  usersByIds(context, userIdsOfOrg(context, orgId));

/** A current member of the org; 404 if there is none with this id. */
export function memberOf(context: ServiceContext, orgId: string, userId: string): User {
  return found(activeMembers(context, orgId, [userId])[0], 'There is no such person.');
}

/** The given users who are current members of the org. */
export function activeMembers(context: ServiceContext, orgId: string, userIds: readonly string[]): User[] {
  const ids = context.db
    .all<{ id: string }>(
      // The plus sign keeps the database from going through the whole org for the sake of a few people.
      `SELECT id FROM users
       WHERE +org_id = ? AND removed_at IS NULL AND id IN (SELECT value FROM json_each(?))`,
      orgId,
      JSON.stringify(userIds),
    )
    .map(({ id }) => id);
  return usersByIds(context, ids);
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
    .all<{ id: string }>('SELECT id FROM users WHERE org_id = ? AND removed_at IS NULL ORDER BY rowid', orgId)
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
