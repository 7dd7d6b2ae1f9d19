import { MEMBER_ROLES, MemberRole } from '@common/people/member-roles';
import type { Permission } from '@common/protocol/permission';

import { Call, Endpoints } from '../../core/endpoints';
import { isIdList, isOneOf, requiredField } from '../../core/fields';
import { badRequest, forbidden } from '../../core/http-error';
import { Work, tellUsers } from '../../core/work';
import { requireChat } from '../chats/chat-access';
import { requireSpace } from '../spaces/space';
import { Access, mayManage, requireRight } from './access';
import { grantGroups, revokeGroup, setGroupRole } from './groups';
import { join, leave, requireMayGo, requireOtherOwner } from './joining';
import { memberIdsOf, roleIn } from './members';
import { Place, isChat, scopeOf } from './place';

const SPACE = '/spaces/:spaceId';
const CHANNEL = `${SPACE}/channels/:chatId` as const;

/** A space or a channel whose members are being managed. */
interface Managed {
  readonly place: Place;
  readonly access: Access;
  readonly membership: Permission;
  readonly roles: Permission;
}

function ofSpace(call: Call<'spaceId'>): Managed {
  const { space, access } = requireSpace(call, call.params.spaceId);
  return {
    place: space,
    access,
    membership: 'halvio.space_membership|update',
    roles: 'halvio.space_membership_role|update',
  };
}

function ofChannel(call: Call<'chatId'>): Managed {
  const { chat, access } = requireChat(call, call.params.chatId);
  if (!chat.spaceId || chat.parentId) {
    throw badRequest('Only channels have members that come and go.');
  }
  return {
    place: chat,
    access,
    membership: 'halvio.channel_membership|update',
    roles: 'halvio.channel_membership_role|update',
  };
}

export function memberRoutes(on: Endpoints): void {
  on.post(`${SPACE}/memberships`, (call) => add(call, ofSpace(call)));
  on.post(`${CHANNEL}/memberships`, (call) => add(call, ofChannel(call)));
  on.delete(`${SPACE}/memberships/:userId`, (call) => remove(call, ofSpace(call), call.params.userId));
  on.delete(`${CHANNEL}/memberships/:userId`, (call) => remove(call, ofChannel(call), call.params.userId));
  on.delete(`${CHANNEL}/user/membership`, (call) => remove(call, ofChannel(call), call.caller.userId));
  on.put(`${SPACE}/memberships/:userId/role`, (call) => regrade(call, ofSpace(call), call.params.userId));
  on.put(`${CHANNEL}/memberships/:userId/role`, (call) => regrade(call, ofChannel(call), call.params.userId));

  on.post(`${SPACE}/userGroups`, (call) => addGroups(call, ofSpace(call)));
  on.post(`${CHANNEL}/userGroups`, (call) => addGroups(call, ofChannel(call)));
  on.delete(`${SPACE}/userGroups/:groupId`, (call) => removeGroup(call, ofSpace(call), call.params.groupId));
  on.delete(`${CHANNEL}/userGroups/:groupId`, (call) =>
    removeGroup(call, ofChannel(call), call.params.groupId),
  );
  on.put(`${SPACE}/userGroups/:groupId/role`, (call) =>
    regradeGroup(call, ofSpace(call), call.params.groupId),
  );
  on.put(`${CHANNEL}/userGroups/:groupId/role`, (call) =>
    regradeGroup(call, ofChannel(call), call.params.groupId),
  );
}

function add(call: Call, { place, access, membership }: Managed): void {
  requireRight(access, membership);
  const userIds = requiredField(call.body, 'userIdsToAdd', isIdList);
  if (isChat(place)) {
    const inSpace = new Set(memberIdsOf(call.context, place.spaceId ?? ''));
    if (userIds.some((id) => !inSpace.has(id))) {
      throw badRequest('People must be in the space before they can be in its channels.');
    }
  }
  join(call, place, userIds, { addedBy: access.userId });
}

function remove(call: Call, { place, access, membership }: Managed, userId: string): void {
  if (userId !== access.userId) {
    const role = roleIn(call.context, place.id, userId);
    if (!mayManage(access, membership, role ? [role] : [])) {
      throw forbidden();
    }
  } else if (place.details.isMandatory) {
    throw forbidden('Nobody leaves this place by themselves.');
  }
  requireMayGo(call, place.id, userId);
  leave(call, place, [userId]);
}

/** Changes a member's role. The caller must be allowed to give the new role and to take the present one. */
function regrade(call: Call, { place, access, roles }: Managed, userId: string): void {
  const role = roleOf(call.body, place);
  const present = roleIn(call.context, place.id, userId);
  if (!present) {
    throw badRequest('This person is not a member.');
  }
  if (!mayManage(access, roles, [present, role])) {
    throw forbidden();
  }
  setRole(call, place, userId, role);
}

export function roleOf(body: unknown, place: Place): MemberRole {
  const role = requiredField(body, 'role', isOneOf(...MEMBER_ROLES));
  if (!isChat(place) && role === 'Moderator') {
    throw badRequest('Spaces have no moderators.');
  }
  return role;
}

export function setRole(work: Work, place: Place, userId: string, role: MemberRole): void {
  const { context } = work;
  const { id } = place;
  if (role !== 'Owner') {
    requireOtherOwner(work, id, userId);
  }
  context.db.run('UPDATE memberships SET role = ? WHERE place_id = ? AND user_id = ?', role, id, userId);
  tellRole(work, place, userId, role);
  tellUsers(work, [userId], { type: 'ScopedRoleSet', scope: scopeOf(place) });
}

export function tellRole(work: Work, place: Place, userId: string, role: MemberRole): void {
  const { id } = place;
  const members = memberIdsOf(work.context, id);
  if (isChat(place)) {
    tellUsers(work, members, { type: 'HalvioChannelMembershipRoleUpdated', channelId: id, userId, role });
  } else {
    const spaceRole = role === 'Moderator' ? 'Contributor' : role;
    tellUsers(work, members, { type: 'SpaceMembershipRoleUpdated', spaceId: id, userId, role: spaceRole });
  }
}

function addGroups(call: Call, { place, access, membership }: Managed): void {
  requireRight(access, membership);
  grantGroups(call, place, requiredField(call.body, 'userGroupIds', isIdList));
}

function removeGroup(call: Call, { place, access, membership }: Managed, groupId: string): void {
  requireRight(access, membership);
  revokeGroup(call, place, groupId);
}

function regradeGroup(call: Call, { place, access, roles }: Managed, groupId: string): void {
  const role = roleOf(call.body, place);
  const grant = call.context.db.get<{ role: MemberRole }>(
    'SELECT role FROM group_grants WHERE place_id = ? AND group_id = ?',
    place.id,
    groupId,
  );
  if (!grant) {
    throw badRequest('The group has not been added.');
  }
  if (!mayManage(access, roles, [grant.role, role])) {
    throw forbidden();
  }
  setGroupRole(call, place, groupId, role);
}
