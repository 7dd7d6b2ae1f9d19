import type { InternalChatMemberRole } from '@client/core/records/chat-enums';
import type { Permission } from '@client/core/records/permission';

/** Spaces have the same roles, less the moderator. */
export type Role = InternalChatMemberRole;

export const ROLES: readonly Role[] = ['Guest', 'Contributor', 'Moderator', 'Administrator', 'Owner'];

export const rankOf = (role: Role) => ROLES.indexOf(role);
export const highest = (roles: readonly Role[]): Role =>
  roles.reduce((best, role) => (rankOf(role) > rankOf(best) ? role : best), 'Guest');

const REQUEST: readonly Permission[] = ['halvio.space_request|create'];

const MANAGE_CHANNEL: readonly Permission[] = [
  ...REQUEST,
  'halvio.space_request|read',
  'halvio.space_request|complete',
  'halvio.channel|update',
  'halvio.channel|archive',
  'halvio.channel_membership|update',
  'halvio.channel_membership_role|update',
];

const MANAGE_SPACE: readonly Permission[] = [
  ...REQUEST,
  'halvio.space_request|read',
  'halvio.space_request|complete',
  'halvio.space|update',
  'halvio.space|archive',
  'halvio.space_membership|update',
  'halvio.space_membership_role|update',
  // On all channels of the space, too.
  'halvio.channel_membership|update',
  'halvio.channel_membership_role|update',
];

/** What a role on a place allows there. */
export const CHANNEL_PERMISSIONS: Record<Role, readonly Permission[]> = {
  Owner: MANAGE_CHANNEL,
  Administrator: MANAGE_CHANNEL,
  Moderator: [...REQUEST, 'halvio.channel_membership_role|update'],
  Contributor: REQUEST,
  Guest: [],
};

export const SPACE_PERMISSIONS: Record<Role, readonly Permission[]> = {
  Owner: MANAGE_SPACE,
  Administrator: MANAGE_SPACE,
  Moderator: REQUEST,
  Contributor: REQUEST,
  Guest: [],
};
