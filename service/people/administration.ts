import { isOutsider } from '@common/people/is-outsider';
import type { Roles, User } from '@common/protocol/people-records';

import { memberRow } from '../accounts/auth-records';
import { requirePermission } from '../accounts/rights';
import { ServiceContext } from '../core/context';
import { Call } from '../core/endpoints';
import { badRequest, forbidden } from '../core/http-error';
import { Work } from '../core/work';
import { recomputeDerivedGroups } from '../groups/derived-groups';
import { groupIdsOfUser, setGroupMembers } from '../groups/user-groups';
import { activeMembers, changeProfile, joinedIds, memberOf, userUpdated } from './users';

const GRANTABLE: readonly Roles[] = ['Member', 'Org Owner', 'Org Admin'];

/** Replaces the roles that an org can grant; all others are kept. */
export function changeRoles(call: Call, userId: string, wanted: readonly string[]): void {
  const { context, caller, publish } = call;
  requirePermission(context, caller, 'halvio.user_role|update');
  const user = memberOf(context, caller.orgId, userId);
  const roles = GRANTABLE.filter((role) => wanted.includes(role));
  if (roles.length !== new Set(wanted).size || !roles.includes('Member')) {
    throw badRequest('"roles" has to hold "Member" and nothing but roles of an organization.');
  }
  if (roles.length > 1 && (isOutsider(user) || user.userType !== 'Internal')) {
    throw badRequest('Guests, connected users and bots have no further roles.');
  }
  if (roles.includes('Org Owner') !== isOwner(user)) {
    requireOwner(call);
  }
  const kept = (user.roles ?? []).filter(({ role }) => !GRANTABLE.includes(role));
  changeProfile(context, user.id, { roles: [...roles.map((role) => ({ role })), ...kept] });
  keepAnOwner(context, caller.orgId);
  publish({ orgId: caller.orgId }, { type: 'UserRolesUpdated', userId: user.id });
  context.peopleExtensions.forEach((extension) => extension.rolesChanged?.(call, caller.orgId, [user.id]));
  recomputeDerivedGroups(call, caller.orgId, [user.id]);
}

/**
 * Turns members into guests, who see only what they are invited to and lose their roles, or guests into
 * members.
 */
export function convertGuests(call: Call, userIds: readonly string[], isGuestUser: boolean): void {
  const { context, caller, publish } = call;
  requirePermission(context, caller, 'halvio.user|make_guest');
  const users = activeMembers(context, caller.orgId, userIds).filter(
    (user) => user.userType === 'Internal' && !user.isConnectedUser,
  );
  if (isGuestUser && users.some(isOwner)) {
    requireOwner(call);
  }
  for (const { id } of users) {
    changeProfile(context, id, { isGuestUser, ...(isGuestUser && { roles: [{ role: 'Member' }] }) });
    publish({ orgId: caller.orgId }, userUpdated(memberOf(context, caller.orgId, id)));
    publish({ orgId: caller.orgId }, { type: 'UserRolesUpdated', userId: id });
  }
  keepAnOwner(context, caller.orgId);
  const ids = users.map(({ id }) => id);
  const change = isGuestUser ? 'usersRestricted' : 'usersAdded';
  context.peopleExtensions.forEach((extension) => extension[change]?.(call, caller.orgId, ids));
  recomputeDerivedGroups(call, caller.orgId, ids);
}

/** Removes users from the org. Those that they visited through it follow. It takes effect at once. */
export function removeUsers(call: Call, userIds: readonly string[]): void {
  const { context, caller } = call;
  requirePermission(context, caller, 'halvio.user_role|update');
  const users = activeMembers(context, caller.orgId, userIds);
  if (users.some(({ userType, isConnectedUser }) => userType !== 'Internal' || isConnectedUser)) {
    throw badRequest('Bots and connected users are removed with their app or connection.');
  }
  if (users.some(isOwner)) {
    requireOwner(call);
  }
  removeFromOrg(
    call,
    caller.orgId,
    users.map(({ id }) => id),
  );
  keepAnOwner(context, caller.orgId);
}

/** Ends the accounts of users in an org, with all their sessions there. What they have written stays. */
export function removeFromOrg(work: Work, orgId: string, userIds: readonly string[]): void {
  const { context, publish } = work;
  const gone = activeMembers(context, orgId, userIds);
  if (gone.length === 0) {
    return;
  }
  const ids = gone.map(({ id }) => id);
  for (const groupId of new Set(ids.flatMap((id) => groupIdsOfUser(context, id)))) {
    setGroupMembers(work, { id: groupId, orgId }, [], ids);
  }
  for (const { id, email } of gone) {
    const { person_id: personId } = memberRow(context, id);
    context.db.run('UPDATE users SET removed_at = ? WHERE id = ?', new Date().toISOString(), id);
    // Whoever has only visited goes on in their own org.
    context.db.run(
      `UPDATE sessions SET user_id = member_id
       WHERE user_id = ? AND member_id IN (SELECT id FROM users WHERE person_id = ?)`,
      id,
      personId,
    );
    const event = { type: 'UserDeleted', userId: id, email, orgId } as const;
    // First those who go: after this they hear nothing more, so that the event reaches them once.
    publish({ userIds: [id], thenClose: true }, event);
    publish({ orgId }, event);
    // Tells people who are in another of their orgs, so that this one disappears from their list.
    publish({ personIds: [personId], exceptOrgId: orgId }, event);
  }
  context.peopleExtensions.forEach((extension) => extension.usersRemoved?.(work, orgId, ids));
}

const isOwner = ({ roles }: User) => roles?.some(({ role }) => role === 'Org Owner') ?? false;

/**
 * Admins have all other rights of owners, but not those over the owners themselves. Where no owner is left, they have to
 * choose a new one.
 */
function requireOwner({ context, caller }: Call): void {
  const ownerIds = ownerIdsOf(context, caller.orgId);
  if (ownerIds.length > 0 && !ownerIds.includes(caller.userId)) {
    throw forbidden('Only owners can do this to an owner.');
  }
}

function keepAnOwner(context: ServiceContext, orgId: string): void {
  if (!ownerIdsOf(context, orgId).length) {
    throw badRequest('An organization needs an owner who has joined it.');
  }
}

/** The owners who have joined. */
function ownerIdsOf(context: ServiceContext, orgId: string): string[] {
  const owners = context.db.all<{ id: string }>(
    `SELECT users.id FROM users, json_each(record, '$.roles') AS roles
     WHERE org_id = ? AND removed_at IS NULL AND roles.value ->> 'role' = 'Org Owner'`,
    orgId,
  );
  return joinedIds(
    context,
    owners.map(({ id }) => id),
  );
}
