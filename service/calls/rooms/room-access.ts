import type { User } from '@common/protocol/people-records';

import { Caller } from '../../accounts/caller';
import { isChosenUser, isOwnerOrAdmin } from '../../accounts/rights';
import { memberIdsOf } from '../../chat/members/members';
import { ServiceContext } from '../../core/context';
import { HttpError, forbidden, found } from '../../core/http-error';
import { memberIdsOfGroup } from '../../groups/user-groups';
import { orgById } from '../../orgs/orgs';
import { ownUserIdsOfOrg, userById, userIdsOfOrg } from '../../people/users';
import { Room, roomById } from './room';

interface Asking {
  readonly context: ServiceContext;
  readonly caller: Caller;
}

/**
 * Everybody who may join: whoever belongs to anything in the audience, and always the creator. People of connected orgs
 * only visit this one, so that they need to be named, or something they belong to.
 */
export function joinersOf(context: ServiceContext, { orgId, audience, createdBy }: Room): Set<string> {
  const people = userIdsOfOrg(context, orgId);
  const admitted = new Set([
    createdBy,
    ...(audience.audienceType === 'Org' ? ownUserIdsOfOrg(context, orgId) : []),
    ...audience.userIds,
    ...[...audience.spaceIds, ...audience.channelIds].flatMap((id) => memberIdsOf(context, id)),
    ...audience.userGroupIds.flatMap((id) => memberIdsOfGroup(context, id)),
  ]);
  return new Set(people.filter((id) => admitted.has(id)));
}

export const mayJoin = (context: ServiceContext, room: Room, userId: string): boolean =>
  joinersOf(context, room).has(userId);

/** A room that the caller may join: 404 if there is none, 410 once it is deleted, 403 outside of its audience. */
export function requireRoom({ context, caller }: Asking, roomId: string): Room {
  const room = requireLiveRoom(context, roomId, caller.orgId);
  if (!mayJoin(context, room, caller.userId)) {
    throw forbidden('This call room is private.');
  }
  return room;
}

/** A room that the caller may change, whether they may join it or not. */
export function requireManagedRoom({ context, caller }: Asking, roomId: string): Room {
  const room = requireLiveRoom(context, roomId, caller.orgId);
  if (!mayManage(room, userById(context, caller.userId))) {
    throw forbidden();
  }
  return room;
}

export function requireLiveRoom({ db }: ServiceContext, roomId: string, orgId?: string): Room {
  const room = roomById(db, roomId);
  const own = found(!orgId || room?.orgId === orgId ? room : undefined, 'There is no such call room.');
  if (own.revokedAt) {
    throw new HttpError(410, 'This call room is no longer active.');
  }
  return own;
}

export const mayManage = ({ createdBy }: Room, user: User | undefined): boolean =>
  user !== undefined && (user.id === createdBy || isOwnerOrAdmin(user));

/** Whether the org lets its member make call rooms. */
export function mayCreate({ context, caller }: Asking): boolean {
  const { callRoomCreatorGroups, callRoomCreatorUserIds, callRoomCreatorUserGroupIds } = orgById(
    context,
    caller.orgId,
  );
  return isChosenUser(context, caller.userId, {
    groups: callRoomCreatorGroups,
    userIds: callRoomCreatorUserIds,
    userGroupIds: callRoomCreatorUserGroupIds,
  });
}
