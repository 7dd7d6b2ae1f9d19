import { MemberRole } from '@common/people/member-roles';
import type { Permission } from '@common/protocol/permission';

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
  // These apply to all channels of the space.
  'halvio.channel_membership|update',
  'halvio.channel_membership_role|update',
];

/** What a role on a place allows there. */
export const CHANNEL_PERMISSIONS: Record<MemberRole, readonly Permission[]> = {
  Owner: MANAGE_CHANNEL,
  Administrator: MANAGE_CHANNEL,
  Moderator: [...REQUEST, 'halvio.channel_membership_role|update'],
  Contributor: REQUEST,
  Guest: [],
};

export const SPACE_PERMISSIONS: Record<MemberRole, readonly Permission[]> = {
  Owner: MANAGE_SPACE,
  Administrator: MANAGE_SPACE,
  Moderator: REQUEST,
  Contributor: REQUEST,
  Guest: [],
};
