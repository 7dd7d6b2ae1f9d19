import type { Permission } from '@client/core/records/permission';

import { Call, Endpoints } from '../../core/endpoints';
import { isIdList, isOneOf, requiredField } from '../../core/fields';
import { badRequest, forbidden } from '../../core/http-error';
import { Work, tellUsers } from '../../core/work';
import { requireChat } from '../chats/chat-access';
import { requireSpace } from '../spaces/space';
import { Access, mayManage, requireRight } from './access';
import { GroupPlace, grantGroups, revokeGroup, setGroupRole } from './groups';
import {
  joinChat,
  joinSpace,
  leaveChat,
  leaveSpace,
  requireMayGo,
  requireOtherOwner,
  scopeOf,
} from './joining';
import { memberIdsOf, roleIn } from './members';
import { ROLES, Role } from './roles';

const SPACE = '/spaces/:spaceId';
const CHANNEL = `${SPACE}/channels/:chatId` as const;

/** One of the two kinds of place whose members people manage. */
interface Managed {
  readonly place: GroupPlace;
  readonly id: string;
  readonly access: Access;
  readonly isMandatory: boolean;
  readonly membership: Permission;
  readonly roles: Permission;
}

function ofSpace(call: Call<'spaceId'>): Managed {
  const { space, access } = requireSpace(call, call.params.spaceId);
  return {
    place: { space },
    id: space.id,
    access,
    isMandatory: space.details.isMandatory === true,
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
    place: { channel: chat },
    id: chat.id,
    access,
    isMandatory: chat.details.isMandatory === true,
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
  on.put(`${SPACE}/memberships/:userId/role`, (call) => {
    const managed = ofSpace(call);
    setRole(call, managed, call.params.userId, checkedRole(call, managed, call.params.userId));
  });
  on.put(`${CHANNEL}/memberships/:userId/role`, (call) => {
    const managed = ofChannel(call);
    setRole(call, managed, call.params.userId, checkedRole(call, managed, call.params.userId));
  });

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
  if ('space' in place) {
    joinSpace(call, place.space, userIds);
    return;
  }
  const { channel } = place;
  const inSpace = new Set(memberIdsOf(call.context, channel.spaceId ?? ''));
  if (userIds.some((id) => !inSpace.has(id))) {
    throw badRequest('People must be in the space before they can be in its channels.');
  }
  joinChat(call, channel, userIds);
}

function remove(call: Call, { place, id, access, isMandatory, membership }: Managed, userId: string): void {
  if (userId !== access.userId) {
    const role = roleIn(call.context, id, userId);
    if (!mayManage(access, membership, role ? [role] : [])) {
      throw forbidden();
    }
  } else if (isMandatory) {
    throw forbidden('Nobody leaves this place by themselves.');
  }
  requireMayGo(call, id, userId);
  if ('space' in place) {
    leaveSpace(call, place.space, [userId]);
  } else {
    leaveChat(call, place.channel, [userId]);
  }
}

/** The role asked for, once it is clear that the caller may give it and take the present one. */
function checkedRole(call: Call, managed: Managed, userId: string): Role {
  const role = roleOf(call.body, managed.place);
  const present = roleIn(call.context, managed.id, userId);
  if (!present) {
    throw badRequest('This person is not a member.');
  }
  if (!mayManage(managed.access, managed.roles, [present, role])) {
    throw forbidden();
  }
  return role;
}

export function roleOf(body: unknown, place: GroupPlace): Role {
  const role = requiredField(body, 'role', isOneOf(...ROLES));
  if ('space' in place && role === 'Moderator') {
    throw badRequest('Spaces have no moderators.');
  }
  return role;
}

export function setRole(
  work: Work,
  { place, id }: Pick<Managed, 'place' | 'id'>,
  userId: string,
  role: Role,
) {
  const { context } = work;
  if (role !== 'Owner') {
    requireOtherOwner(work, id, userId);
  }
  context.db.run('UPDATE memberships SET role = ? WHERE place_id = ? AND user_id = ?', role, id, userId);
  const members = memberIdsOf(context, id);
  if ('space' in place) {
    const spaceRole = role === 'Moderator' ? 'Contributor' : role;
    tellUsers(work, members, { type: 'SpaceMembershipRoleUpdated', spaceId: id, userId, role: spaceRole });
  } else {
    tellUsers(work, members, { type: 'HalvioChannelMembershipRoleUpdated', channelId: id, userId, role });
  }
  const scope = scopeOf('space' in place ? place.space : place.channel);
  tellUsers(work, [userId], { type: 'ScopedRoleSet', scope });
}

function addGroups(call: Call, { place, access, membership }: Managed): void {
  requireRight(access, membership);
  grantGroups(call, place, requiredField(call.body, 'userGroupIds', isIdList));
}

function removeGroup(call: Call, { place, access, membership }: Managed, groupId: string): void {
  requireRight(access, membership);
  revokeGroup(call, place, groupId);
}

function regradeGroup(call: Call, managed: Managed, groupId: string): void {
  const role = roleOf(call.body, managed.place);
  const grant = call.context.db.get<{ role: Role }>(
    'SELECT role FROM group_grants WHERE place_id = ? AND group_id = ?',
    managed.id,
    groupId,
  );
  if (!grant) {
    throw badRequest('The group has not been added.');
  }
  if (!mayManage(managed.access, managed.roles, [grant.role, role])) {
    throw forbidden();
  }
  setGroupRole(call, managed.place, groupId, role);
}
