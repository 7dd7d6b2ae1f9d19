import { MemberRole, highestRole } from '@common/people/member-roles';
import type { ChatMembership, ChatUserGroupGrant, MemberPerson } from '@common/protocol/chat-records';

import { ServiceContext } from '../../core/context';
import { memberPerson, usersByIds } from '../../people/users';

export interface Member {
  readonly placeId: string;
  readonly userId: string;
  /** The effective role: the person's own, or a higher one from a group. */
  readonly role: MemberRole;
  readonly isDirect: boolean;
  readonly viaUserGroups: readonly { readonly id: string; readonly name: string }[];
}

type MemberRow = readonly [userId: string, role: MemberRole, isDirect: number];

interface GrantRow {
  readonly place_id: string;
  readonly group_id: string;
  readonly role: MemberRole;
  readonly name: string;
  readonly group_type: string;
}

/** A member as clients read it, without the place. */
export type MemberRecord = Pick<ChatMembership, 'user' | 'role' | 'viaUserGroups' | 'hasPendingRequest'>;

/** Members and groups of many places at once, in the order of joining. */
export class MemberLists {
  private readonly grantsByPlace: ReadonlyMap<string, readonly GrantRow[]>;
  private readonly groups: ReadonlyMap<string, ReadonlySet<string>>;
  private readonly membersByPlace: ReadonlyMap<string, readonly MemberRow[]>;
  private readonly people: ReadonlyMap<string, MemberPerson>;
  /** Pairs of place and user id for which a role request is open. */
  private readonly pending: ReadonlySet<string>;

  constructor(context: ServiceContext, placeIds: readonly string[]) {
    const { db } = context;
    const ids = JSON.stringify(placeIds);
    // One row a place, because reading thousands of them takes much longer.
    const members = db.all<{ place_id: string; members: string }>(
      `SELECT place_id,
         json_group_array(json_array(user_id, role, is_direct) ORDER BY joined_at, user_id) AS members
       FROM memberships WHERE place_id IN (SELECT value FROM json_each(?)) GROUP BY place_id`,
      ids,
    );
    const grants = db.all<GrantRow>(
      `SELECT place_id, group_id, role, name, group_type
       FROM group_grants JOIN user_groups ON user_groups.id = group_id
       WHERE place_id IN (SELECT value FROM json_each(?)) ORDER BY name`,
      ids,
    );
    const groupMembers = db.all<{ group_id: string; user_id: string }>(
      'SELECT group_id, user_id FROM user_group_members WHERE group_id IN (SELECT value FROM json_each(?))',
      JSON.stringify(grants.map(({ group_id }) => group_id)),
    );
    this.membersByPlace = new Map(
      members.map(({ place_id, members: rows }) => [place_id, JSON.parse(rows) as MemberRow[]]),
    );
    this.grantsByPlace = Map.groupBy(grants, ({ place_id }) => place_id);
    this.groups = new Map(
      [...Map.groupBy(groupMembers, ({ group_id }) => group_id)].map(([id, rows]) => [
        id,
        new Set(rows.map(({ user_id }) => user_id)),
      ]),
    );
    const userIds = [...this.membersByPlace.values()].flatMap((rows) => rows.map(([userId]) => userId));
    this.people = new Map(usersByIds(context, new Set(userIds)).map((user) => [user.id, memberPerson(user)]));
    // A request for a role in a channel also shows in the channel's space.
    const requests = db.all<{ place_id: string; user_id: string }>(
      `SELECT place.value AS place_id, record ->> '$.request.targetUserId' AS user_id
       FROM role_requests JOIN json_each(?) AS place
         ON place.value IN (role_requests.place_id, record ->> '$.spaceId')`,
      ids,
    );
    this.pending = new Set(requests.map(({ place_id, user_id }) => `${place_id} ${user_id}`));
  }

  of(placeId: string): readonly Member[] {
    const grants = this.grantsByPlace.get(placeId) ?? [];
    return (this.membersByPlace.get(placeId) ?? []).map(([userId, ownRole, isDirect]) => {
      const via = grants.filter(({ group_id }) => this.groups.get(group_id)?.has(userId));
      return {
        placeId,
        userId,
        role: highestRole([ownRole, ...via.map(({ role }) => role)]),
        isDirect: isDirect === 1,
        viaUserGroups: via.map(({ group_id, name }) => ({ id: group_id, name })),
      };
    });
  }

  recordsOf(placeId: string): readonly MemberRecord[] {
    return this.of(placeId).flatMap(({ userId, role, viaUserGroups }) => {
      const user = this.people.get(userId);
      const hasPendingRequest = this.pending.has(`${placeId} ${userId}`);
      return user ? [{ user, role, viaUserGroups, ...(hasPendingRequest && { hasPendingRequest }) }] : [];
    });
  }

  grantsOf(placeId: string): readonly ChatUserGroupGrant[] {
    return (this.grantsByPlace.get(placeId) ?? []).map((grant) => ({
      id: grant.group_id,
      name: grant.name,
      groupType: grant.group_type,
      memberCount: this.groups.get(grant.group_id)?.size ?? 0,
      role: grant.role,
    }));
  }
}

export const membersOf = (context: ServiceContext, placeId: string) =>
  new MemberLists(context, [placeId]).of(placeId);

export function memberIdsOf({ db }: ServiceContext, placeId: string): string[] {
  // One row, because reading thousands of them takes much longer.
  const row = db.get<{ ids: string }>(
    'SELECT json_group_array(user_id) AS ids FROM memberships WHERE place_id = ?',
    placeId,
  );
  return JSON.parse(row?.ids ?? '[]');
}

/** The person's role in a place; nothing if they aren't a member. */
export function roleIn({ db }: ServiceContext, placeId: string, userId: string): MemberRole | undefined {
  const own = db.get<{ role: MemberRole }>(
    'SELECT role FROM memberships WHERE place_id = ? AND user_id = ?',
    placeId,
    userId,
  );
  const granted = db.all<{ role: MemberRole }>(
    `SELECT role FROM group_grants JOIN user_group_members USING (group_id)
     WHERE place_id = ? AND user_id = ?`,
    placeId,
    userId,
  );
  return own && highestRole([own.role, ...granted.map(({ role }) => role)]);
}

/** A person's role in every place they are a member of. */
export function rolesOf({ db }: ServiceContext, userId: string): Map<string, MemberRole> {
  const rows = db.all<{ place_id: string; role: MemberRole }>(
    `SELECT place_id, role FROM memberships WHERE user_id = ?1
     UNION ALL
     SELECT place_id, group_grants.role FROM user_group_members
       JOIN group_grants USING (group_id) JOIN memberships USING (place_id, user_id)
     WHERE user_id = ?1`,
    userId,
  );
  return new Map(
    [...Map.groupBy(rows, ({ place_id }) => place_id)].map(([id, found]) => [
      id,
      highestRole(found.map(({ role }) => role)),
    ]),
  );
}
