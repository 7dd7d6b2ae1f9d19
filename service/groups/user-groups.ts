/*
 * Stores user groups with their members and turns the joined rows into UserGroup records. The
 * counts are computed from the member rows on each read and stored nowhere. Member changes go
 * through setGroupMembers, which writes the difference, raises the version, publishes the event
 * and then calls the people extensions; deleteGroup uses it to empty a group first. createGroup
 * and changeGroup publish nothing and leave that to their caller.
 */
import { randomUUID } from 'node:crypto';

import { isAllowedMember } from '@common/people/is-allowed-member';
import type { GroupType, UserGroup } from '@common/protocol/people-records';

import { ServiceContext } from '../core/context';
import { Work } from '../core/work';

interface GroupRow {
  readonly id: string;
  readonly org_id: string;
  readonly version: number;
  readonly name: string;
  readonly group_type: GroupType;
  readonly icon_emoji: string | null;
  readonly icon_color: number | null;
  readonly derived_from: string | null;
  readonly user_count: number;
  readonly guest_count: number;
  readonly connected_count: number;
}

/**
 * The left joins keep groups without members, for which count gives 0 and coalesce turns the NULL
 * of an empty sum into 0. JSON booleans come out as 1 and 0, so with three members of whom one is
 * a guest the counts are 3, 1 and 0. Whoever uses this must add GROUP BY.
 */
const SELECT_GROUPS = `
  SELECT user_groups.*, count(users.id) AS user_count,
    coalesce(sum(users.record ->> 'isGuestUser'), 0) AS guest_count,
    coalesce(sum(users.record ->> 'isConnectedUser'), 0) AS connected_count
  FROM user_groups
    LEFT JOIN user_group_members ON user_group_members.group_id = user_groups.id
    LEFT JOIN users ON users.id = user_group_members.user_id`;

export function userGroupsOfOrg({ db }: ServiceContext, orgId: string): UserGroup[] {
  return db
    .all<GroupRow>(`${SELECT_GROUPS} WHERE user_groups.org_id = ? GROUP BY user_groups.id`, orgId)
    .map(toGroup);
}

export function userGroupById({ db }: ServiceContext, groupId: string): UserGroup | undefined {
  // GROUP BY matters even for one id: without it the aggregates would return a row of NULLs and
  // zeros for an unknown group instead of no row.
  const row = db.get<GroupRow>(`${SELECT_GROUPS} WHERE user_groups.id = ? GROUP BY user_groups.id`, groupId);
  return row && toGroup(row);
}

/** The members of a group, or those of the given people who are in it. */
export function memberIdsOfGroup(
  { db }: ServiceContext,
  groupId: string,
  among?: readonly string[],
): string[] {
  // An empty among is still a filter and gives no members; just leaving it out reads the whole
  // group. The ids travel as one JSON parameter, so the statement is the same for any number of
  // them.
  const rows = among
    ? db.all<{ user_id: string }>(
        `SELECT user_id FROM user_group_members
         WHERE group_id = ? AND user_id IN (SELECT value FROM json_each(?))`,
        groupId,
        JSON.stringify(among),
      )
    : db.all<{ user_id: string }>(
        'SELECT user_id FROM user_group_members WHERE group_id = ? ORDER BY rowid',
        groupId,
      );
  return rows.map(({ user_id }) => user_id);
}

export function groupIdsOfUser({ db }: ServiceContext, userId: string): string[] {
  return db
    .all<{ group_id: string }>('SELECT group_id FROM user_group_members WHERE user_id = ?', userId)
    .map(({ group_id }) => group_id);
}

/** Whether the user stands on a list of people and groups. */
export function isListed(
  context: ServiceContext,
  userId: string,
  userIds: readonly string[] | null | undefined,
  groupIds: readonly string[] | null | undefined,
): boolean {
  return isAllowedMember(userId, new Set(groupIdsOfUser(context, userId)), userIds, groupIds);
}

export interface NewGroup {
  readonly name: string;
  readonly groupType: GroupType;
  readonly iconEmoji?: string | null;
  readonly iconColor?: number | null;
  readonly derivedFrom?: string;
}

/**
 * The version isn't named in the insert, so it starts at the table's default of 1. Icon fields and
 * derivedFrom that are absent are stored as NULL.
 */
export function createGroup({ db }: ServiceContext, orgId: string, group: NewGroup): string {
  const id = randomUUID();
  db.run(
    `INSERT INTO user_groups (id, org_id, name, group_type, icon_emoji, icon_color, derived_from)
     VALUES (?, ?, ?, ?, ?, ?, ?)`,
    id,
    orgId,
    group.name,
    group.groupType,
    group.iconEmoji ?? null,
    group.iconColor ?? null,
    group.derivedFrom ?? null,
  );
  return id;
}

export function changeGroup(
  { db }: ServiceContext,
  groupId: string,
  { name, iconEmoji, iconColor }: Pick<UserGroup, 'name' | 'iconEmoji' | 'iconColor'>,
): void {
  // This writes all three looks at once, and an icon field that is undefined clears the column. A
  // caller that changes one of them must pass the present values of the others, as the PATCH route
  // does.
  db.run(
    'UPDATE user_groups SET name = ?, icon_emoji = ?, icon_color = ?, version = version + 1 WHERE id = ?',
    name,
    iconEmoji ?? null,
    iconColor ?? null,
    groupId,
  );
}

export function deleteGroup(work: Work, { id, orgId }: UserGroup): void {
  // Emptying the group first makes the members' removal known to clients and extensions while the
  // group's row still exists. Deleting the row alone would reach neither.
  setGroupMembers(work, { id, orgId }, []);
  work.context.db.run('DELETE FROM user_groups WHERE id = ?', id);
  work.publish({ orgId }, { type: 'UserGroupDeleted', groupId: id });
}

/**
 * Sets the members of a group, and tells everybody about the changes. With `among` only these people come or go, and
 * all others stay as they are: large groups aren't read for the sake of one person.
 */
export function setGroupMembers(
  work: Work,
  { id: groupId, orgId }: Pick<UserGroup, 'id' | 'orgId'>,
  userIds: Iterable<string>,
  among?: readonly string[],
): void {
  const { context, publish } = work;
  // With among, the ids in userIds must come from it as well. A present member outside among would
  // be missing from before, count as added and break the primary key on insert. With among [a, b],
  // userIds [b] and only a in the group, b is added and a is removed.
  const before = new Set(memberIdsOfGroup(context, groupId, among));
  const after = new Set(userIds);
  const addedUserIds = [...after].filter((id) => !before.has(id));
  const removedUserIds = [...before].filter((id) => !after.has(id));
  // A call that changes nothing leaves the version alone and sends no event, so setting the same
  // members again is harmless.
  if (addedUserIds.length + removedUserIds.length === 0) {
    return;
  }
  addedUserIds.forEach((userId) =>
    context.db.run('INSERT INTO user_group_members (group_id, user_id) VALUES (?, ?)', groupId, userId),
  );
  removedUserIds.forEach((userId) =>
    context.db.run('DELETE FROM user_group_members WHERE group_id = ? AND user_id = ?', groupId, userId),
  );
  context.db.run('UPDATE user_groups SET version = version + 1 WHERE id = ?', groupId);
  const change = { orgId, groupId, addedUserIds, removedUserIds };
  publish({ orgId }, { type: 'UserGroupMembershipChanged', ...change });
  // The extensions run after the rows are written, so those that read memberships find the new
  // state.
  context.peopleExtensions.forEach((extension) => extension.groupMembersChanged?.(work, change));
}

/**
 * Any type but 'Static' counts as defined by the system. What a group is derived from is passed on
 * for 'ConnectedOrgDerived' alone and is null for other types, even if the column holds a value.
 */
function toGroup(row: GroupRow): UserGroup {
  return {
    id: row.id,
    rowVersion: String(row.version),
    orgId: row.org_id,
    name: row.name,
    groupType: row.group_type,
    userCount: row.user_count,
    guestUserCount: row.guest_count,
    connectedUserCount: row.connected_count,
    iconEmoji: row.icon_emoji,
    iconColor: row.icon_color,
    isSystemDefined: row.group_type !== 'Static',
    derivedFromExternalOrgId: row.group_type === 'ConnectedOrgDerived' ? row.derived_from : null,
  };
}
