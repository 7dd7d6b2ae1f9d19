/*
 * Reads and inserts spaces, turns them into client records and works out what a caller may do in
 * them. Lookups go through findSpaces, which skips archived spaces, so these are gone for
 * spaceById and requireSpace too. Route handlers take the Access from requireSpace and check
 * rights against it.
 */
import { MemberRole } from '@common/people/member-roles';
import type { Space as SpaceRecord } from '@common/protocol/chat-records';

import { Caller } from '../../accounts/caller';
import { hasPermission } from '../../accounts/rights';
import { ServiceContext } from '../../core/context';
import { Database } from '../../core/database';
import { notFound } from '../../core/http-error';
import { Access, Rule } from '../members/access';
import { roleIn } from '../members/members';
import { SPACE_PERMISSIONS } from '../members/roles';

/**
 * The part kept as JSON. The id has its own column, and spaceRecords adds the members on reading.
 */
export type SpaceDetails = Omit<SpaceRecord, 'id' | 'rowVersion' | 'memberships' | 'userGroups'>;

export interface Space {
  readonly id: string;
  readonly orgId: string;
  readonly details: SpaceDetails;
}

/**
 * The condition becomes part of the SQL text, so pass fixed text with a ? for each value, in
 * order. It follows an AND, so a condition with OR needs its own parentheses.
 */
export function findSpaces(db: Database, where: string, ...values: string[]): Space[] {
  return db
    .all<{ id: string; orgId: string; record: string }>(
      `SELECT id, org_id AS orgId, record FROM spaces WHERE archived_at IS NULL AND ${where} ORDER BY rowid`,
      ...values,
    )
    .map(({ record, ...row }) => ({ ...row, details: JSON.parse(record) }));
}

export const spaceById = (db: Database, id: string): Space | undefined => findSpaces(db, 'id = ?', id)[0];

export function insertSpace(db: Database, { id, orgId, details }: Space): void {
  db.run('INSERT INTO spaces (id, org_id, record) VALUES (?, ?, ?)', id, orgId, JSON.stringify(details));
}

/** Spaces as clients read them. */
export function spaceRecords(context: ServiceContext, spaces: readonly Space[]): SpaceRecord[] {
  // Asks the cache once for all the spaces, then picks each one's members by id. Clients see a
  // Moderator as a Contributor; other roles pass unchanged.
  const membersIn = context.memberCache.of(
    context,
    spaces.map(({ id }) => id),
    ({ role, ...member }, spaceId) => ({
      ...member,
      role: role === 'Moderator' ? 'Contributor' : role,
      spaceId,
    }),
  );
  return spaces.map(({ id, details }) => ({ ...details, id, ...membersIn(id) }));
}

/** The space and what the caller may do there; 404 unless they are a member. */
export function requireSpace(
  { context, caller }: { context: ServiceContext; caller: Caller },
  spaceId: string,
): { space: Space; access: Access } {
  const space = spaceById(context.db, spaceId);
  const role = roleIn(context, spaceId, caller.userId);
  // An unknown, an archived and an unjoined space give the same answer, so it doesn't reveal which
  // ids exist.
  if (!space || !role) {
    throw notFound('There is no such space.');
  }
  return { space, access: spaceAccess(context, caller.userId, role) };
}

/**
 * The deed completes the key: 'CreateChannels' reads groupsThatCanCreateChannels and the two id
 * lists beside it.
 */
export const spaceRule = ({ details }: Space, deed: 'CreateChannels' | 'BrowsePublicChannels'): Rule => ({
  group: details[`groupsThatCan${deed}`],
  userIds: details[`userIdsThatCan${deed}`],
  userGroupIds: details[`userGroupIdsThatCan${deed}`],
});

export const spaceAccess = (context: ServiceContext, userId: string, role: MemberRole): Access => ({
  userId,
  role,
  ofRole: SPACE_PERMISSIONS[role],
  // A function, so hasPermission runs only when a permission is asked for.
  isInherited: (permission) => hasPermission(context, userId, permission),
});
