import { MemberRole, rankOf } from '@common/people/member-roles';
import type { PostingPermission, SpacePermissionGroup } from '@common/protocol/chat-enums';
import type { Permission } from '@common/protocol/permission';

import { ServiceContext } from '../../core/context';
import { forbidden } from '../../core/http-error';
import { isListed } from '../../groups/user-groups';

/** What somebody may do in a place: through their role there, and through roles above it. */
export interface Access {
  readonly userId: string;
  readonly role: MemberRole;
  readonly ofRole: readonly Permission[];
  isInherited(permission: Permission): boolean;
}

export function requireRight(access: Access, permission: Permission): void {
  if (!access.ofRole.includes(permission) && !access.isInherited(permission)) {
    throw forbidden();
  }
}

/**
 * Whether somebody may give or take these roles: none above their own, unless their right comes from above
 * the place.
 */
export function mayManage(access: Access, permission: Permission, roles: readonly MemberRole[]): boolean {
  return (
    access.isInherited(permission) ||
    (access.ofRole.includes(permission) && roles.every((role) => rankOf(role) <= rankOf(access.role)))
  );
}

/** One of the settings that say who may post, pin, browse or create. */
export interface Rule {
  readonly group?: PostingPermission | SpacePermissionGroup | null;
  readonly userIds?: readonly string[];
  readonly userGroupIds?: readonly string[];
}

const MANAGERS: readonly MemberRole[] = ['Owner', 'Administrator', 'Moderator'];

export function isAllowed(context: ServiceContext, { role, userId }: Access, rule: Rule): boolean {
  switch (rule.group) {
    case 'Admins':
    case 'AdminsAndModerators':
      return MANAGERS.includes(role);
    case 'AdminsAndSpecificUsers':
    case 'AdminsModeratorsAndSpecificUsers':
      return MANAGERS.includes(role) || isListed(context, userId, rule.userIds, rule.userGroupIds);
    case 'EveryoneExceptGuests':
      return role !== 'Guest';
    default:
      return true;
  }
}
