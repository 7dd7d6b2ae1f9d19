import { MemberRole, highestRole } from '@common/people/member-roles';
import { ChatTypes } from '@common/protocol/chat-enums';
import {
  ChatMembership,
  ChatUserGroupGrant,
  InternalChat,
  SpaceMembership,
} from '@common/protocol/chat-records';
import { User, UserGroup } from '@common/protocol/people-records';

import { withFields } from '../with-fields';

/*
 * The members of a chat or space, and the user groups through which some of them came. Every function returns
 * the same list when nothing changes.
 */

type Membership = ChatMembership | SpaceMembership;
type Members<Member extends Membership> = readonly Member[] | undefined;
type Grants = readonly ChatUserGroupGrant[] | undefined;

export interface RoleChange {
  readonly userId: string;
  readonly role: string;
}

export const isLive = ({ endedDateTime }: Pick<Membership, 'endedDateTime'>) => !endedDateTime;

/** The people who are members now. */
export const memberIds = (members: Members<Membership>): readonly string[] =>
  (members ?? []).filter(isLive).map(({ user }) => user.id);

/**
 * Memberships that were looked up before, by list: the same lists are searched for the same person whenever
 * any chat changes.
 */
const found = new WeakMap<readonly Membership[], { userId: string; membership?: Membership }>();

/**
 * The person's membership. Somebody who left and came back has several: one that has ended counts only if
 * there is no other.
 */
export function membershipOf<Member extends Membership>(
  members: Members<Member>,
  userId: string | undefined,
): Member | undefined {
  if (!members || !userId) {
    return undefined;
  }
  let entry = found.get(members);
  if (entry?.userId !== userId) {
    const own = members.filter(({ user }) => user.id === userId);
    entry = { userId, membership: own.find(isLive) ?? own[0] };
    found.set(members, entry);
  }
  return entry.membership as Member | undefined;
}

export function isLiveMember(members: Members<Membership>, userId: string | undefined): boolean {
  const own = membershipOf(members, userId);
  return own !== undefined && isLive(own);
}

/** Whether somebody becomes a member now who wasn't one before. */
export const isJoining = (
  members: Members<Membership>,
  added: readonly Pick<User, 'id'>[],
  userId: string | undefined,
): boolean => added.some(({ id }) => id === userId) && !isLiveMember(members, userId);

/** Whether the person only looks at a public channel, as everybody in its space may. */
export const isBrowsed = (
  chat: Pick<InternalChat, 'type' | 'memberships'> | undefined,
  userId: string | undefined,
): boolean => chat?.type === ChatTypes.Public && !isLiveMember(chat.memberships, userId);

export function withNewMembers<Member extends Membership>(
  members: Members<Member>,
  incoming: readonly Member[],
): Members<Member> {
  const present = new Set(memberIds(members));
  const added = incoming.filter(({ user }) => !present.has(user.id));
  return added.length > 0 ? [...(members ?? []), ...added] : members;
}

export function withoutMembers<Member extends Membership>(
  members: Members<Member>,
  userIds: readonly string[],
): Members<Member> {
  return members?.some(({ user }) => userIds.includes(user.id))
    ? members.filter(({ user }) => !userIds.includes(user.id))
    : members;
}

function withMember<Member extends Membership>(
  members: Members<Member>,
  change: (member: Member) => Member,
): Members<Member> {
  const changed = members?.map(change);
  return changed?.every((member, index) => member === members?.[index]) ? members : changed;
}

/** Changes the roles of members, but never below the highest one that their groups give them. */
export function withRoles<Member extends Membership>(
  members: Members<Member>,
  changes: readonly RoleChange[],
  grants: Grants = [],
): Members<Member> {
  const roles = new Map(changes.map(({ userId, role }) => [userId, role]));
  return withMember(members, (member) => {
    const role = roles.get(member.user.id);
    if (role === undefined) {
      return member;
    }
    const groupIds = (member.viaUserGroups ?? []).map(({ id }) => id);
    const fromGroups = grants
      .filter(({ id, role: granted }) => granted && groupIds.includes(id))
      .map(({ role: granted }) => granted);
    const highest = highestRole([role, ...fromGroups] as MemberRole[]);
    return withFields<Membership>(member, { role: highest as Member['role'] }) as Member;
  });
}

export function withRequestPending<Member extends Membership>(
  members: Members<Member>,
  userId: string,
  hasPendingRequest: boolean,
): Members<Member> {
  return withMember(members, (member) =>
    member.user.id === userId && Boolean(member.hasPendingRequest) !== hasPendingRequest
      ? { ...member, hasPendingRequest }
      : member,
  );
}

/** Changes fields of a person's record, of which each membership carries a copy. */
export function withPerson<Member extends Membership>(
  members: Members<Member>,
  userId: string,
  news: Partial<User>,
): Members<Member> {
  if (!members?.some(({ user }) => user.id === userId)) {
    return members;
  }
  return withMember(members, (member) => {
    const user = member.user.id === userId ? withFields(member.user, news) : member.user;
    return user === member.user ? member : { ...member, user };
  });
}

export type AssignedGroup = Pick<UserGroup, 'id' | 'name' | 'groupType' | 'userCount'>;

export function withGroups(grants: Grants, groups: readonly AssignedGroup[]): Grants {
  const added = groups
    .filter(({ id }) => !grants?.some((grant) => grant.id === id))
    .map(({ id, name, groupType, userCount }): ChatUserGroupGrant => ({
      id,
      name,
      groupType,
      memberCount: userCount,
      role: 'Contributor',
    }));
  return added.length > 0 ? [...(grants ?? []), ...added] : grants;
}

export function withoutGroup(grants: Grants, groupId: string): Grants {
  return grants?.some(({ id }) => id === groupId) ? grants.filter(({ id }) => id !== groupId) : grants;
}

export function withGroupRole(grants: Grants, groupId: string, role: string): Grants {
  return grants?.some((grant) => grant.id === groupId && grant.role !== role)
    ? grants.map((grant) =>
        grant.id === groupId ? { ...grant, role: role as ChatUserGroupGrant['role'] } : grant,
      )
    : grants;
}
