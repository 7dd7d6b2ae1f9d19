import { Choice, isChosen } from '@common/people/is-chosen';
import { isOutsider } from '@common/people/is-outsider';
import type { Roles, User } from '@common/protocol/people-records';
import type { Permission } from '@common/protocol/permission';

import { ServiceContext } from '../core/context';
import { forbidden } from '../core/http-error';
import { groupIdsOfUser } from '../groups/user-groups';
import { userById } from '../people/users';
import { Caller } from './caller';

const GUEST: readonly Permission[] = ['halvio.channel|read'];

const MEMBER: readonly Permission[] = [
  ...GUEST,
  'halvio.channel|create',
  'halvio.space_request|create',
  'halvio.integration_catalog|read',
  'halvio.integration|read',
];

const ADMIN: readonly Permission[] = [
  ...MEMBER,
  'halvio.organization|update',
  'halvio.user|invite',
  'halvio.user|make_guest',
  'halvio.user_role|update',
  'halvio.audit_event|read',
  'halvio.file_audit_event|read',
  'halvio.channel|update',
  'halvio.channel|archive',
  'halvio.channel|convert_private_to_public',
  'halvio.channel_membership|update',
  'halvio.channel_membership_role|update',
  'halvio.space|create',
  'halvio.space|update',
  'halvio.space|archive',
  'halvio.space_membership|update',
  'halvio.space_membership_role|update',
  'halvio.space_request|read',
  'halvio.space_request|complete',
  'halvio.external_connection|create',
  'halvio.external_connection|read',
  'halvio.external_connection|accept',
  'halvio.external_connection|decline',
  'halvio.external_connection|associate',
  'halvio.external_connection|update',
  'halvio.external_connection|delete',
  'halvio.external_connection_amendment|create',
  'halvio.external_connection_amendment|read',
  'halvio.external_connection_amendment|accept',
  'halvio.external_connection_amendment|reject',
  'halvio.external_connection_amendment|retract',
  'halvio.external_connection_membership|create',
  'halvio.external_connection_membership|read',
  'halvio.external_connection_membership|delete',
  'halvio.integration|create',
  'halvio.integration|update',
  'halvio.integration|delete',
];

const OF_ROLE: Record<Roles, readonly Permission[]> = {
  Member: MEMBER,
  'Org Admin': ADMIN,
  'Org Owner': ADMIN,
  'Halvio Admin': ['halvio.halvio_admin|admin'],
};

/** The org-wide permissions of a user. Roles in single spaces and channels add others. */
export function permissionsOf(user: User): readonly Permission[] {
  if (user.isActive === false) {
    return [];
  }
  return isOutsider(user) ? GUEST : [...new Set((user.roles ?? []).flatMap(({ role }) => OF_ROLE[role]))];
}

export function hasPermission(context: ServiceContext, userId: string, permission: Permission): boolean {
  const user = userById(context, userId);
  return user !== undefined && permissionsOf(user).includes(permission);
}

/** The users of an org who have an org-wide permission that comes with a role there. */
export function userIdsWith(context: ServiceContext, orgId: string, permission: Permission): string[] {
  const roles = Object.entries(OF_ROLE).flatMap(([role, granted]) =>
    granted.includes(permission) ? [role] : [],
  );
  // Only those who have such a role are looked at, since orgs can have thousands of people.
  const ids = context.db.all<{ id: string }>(
    `SELECT id FROM users WHERE org_id = ? AND removed_at IS NULL AND EXISTS (
       SELECT 1 FROM json_each(record -> 'roles') AS given JOIN json_each(?) AS wanted
         ON given.value ->> 'role' = wanted.value)`,
    orgId,
    JSON.stringify(roles),
  );
  return ids.map(({ id }) => id).filter((id) => hasPermission(context, id, permission));
}

/** 403 for whoever lacks the org-wide permission. */
export function requirePermission(context: ServiceContext, { userId }: Caller, permission: Permission): void {
  if (!hasPermission(context, userId, permission)) {
    throw forbidden();
  }
}

export const isOwnerOrAdmin = (user: User | undefined) =>
  user?.roles?.some(({ role }) => role === 'Org Owner' || role === 'Org Admin') ?? false;

/** 403 for whoever neither owns nor administers the org. */
export function requireOwnerOrAdmin(context: ServiceContext, { userId }: Caller): void {
  if (!isOwnerOrAdmin(userById(context, userId))) {
    throw forbidden();
  }
}

/** Whether one of the org's settings lets this user do something. */
export function isChosenUser(context: ServiceContext, userId: string, choice: Choice): boolean {
  const user = userById(context, userId);
  const has = (name: Roles) => user?.roles?.some(({ role }) => role === name) ?? false;
  const groupIds = new Set(groupIdsOfUser(context, userId));
  return (
    user !== undefined &&
    isChosen(choice, { ...user, isOwner: has('Org Owner'), isAdmin: has('Org Admin'), groupIds })
  );
}
