import type { NamedAudienceMember } from '@common/protocol/audience-records';
import type { ActiveRoomCall, CallRoom } from '@common/protocol/call-room-records';

import { Caller } from '../../accounts/caller';
import { chatById } from '../../chat/chats/chat';
import { roleIn } from '../../chat/members/members';
import { spaceById } from '../../chat/spaces/space';
import { sightOf } from '../../connections/sight';
import { ServiceContext } from '../../core/context';
import { Database } from '../../core/database';
import { userGroupById } from '../../groups/user-groups';
import { activeMembers, userById } from '../../people/users';
import { runningCallOfRoom, sessionRecord } from '../call';
import { Room } from './room';
import { mayManage } from './room-access';
import { visitorsIn } from './visitor';

/** The room as one person sees it: members of the audience whom they can't see are only counted. */
export function roomRecord(context: ServiceContext, stored: Room, caller: Caller): CallRoom {
  const room = withoutGone(context, stored);
  const canManage = mayManage(room, userById(context, caller.userId));
  const { audience } = room;
  const audienceEntries = namedMembers(context, room, caller);
  const memberCount = [audience.spaceIds, audience.channelIds, audience.userGroupIds, audience.userIds].flat()
    .length;
  const activeCall = activeCallOf(context.db, room.id);
  return {
    id: room.id,
    name: room.name,
    callType: room.type,
    ...(canManage && { audience }),
    audienceEntries,
    hiddenAudienceEntryCount: memberCount - audienceEntries.length,
    allowVisitors: room.allowsVisitors,
    createdByUserId: room.createdBy,
    createdDateTime: room.createdAt,
    canManage,
    joinUrl: `${context.url}/call/${room.id}`,
    ...(activeCall && { activeCall }),
  };
}

/** Leaves out people who have left the org and groups that were deleted: nobody joins for their sake any more. */
function withoutGone(context: ServiceContext, room: Room): Room {
  const { userIds, userGroupIds } = room.audience;
  const present = new Set(activeMembers(context, room.orgId, userIds).map(({ id }) => id));
  return {
    ...room,
    audience: {
      ...room.audience,
      userIds: userIds.filter((id) => present.has(id)),
      userGroupIds: userGroupIds.filter((id) => userGroupById(context, id)),
    },
  };
}

function activeCallOf(db: Database, roomId: string): ActiveRoomCall | undefined {
  const call = runningCallOfRoom(db, roomId);
  if (!call) {
    return undefined;
  }
  const { id, participants, currentParticipantCount } = sessionRecord(db, call);
  return {
    currentParticipantCount: currentParticipantCount + visitorsIn(db, call.id),
    startedDateTime: call.startedAt,
    latestCallSessionId: id,
    latestCallSession: { id, participants },
  };
}

function namedMembers(context: ServiceContext, { audience }: Room, caller: Caller): NamedAudienceMember[] {
  const isMemberOf = (placeId: string) => roleIn(context, placeId, caller.userId) !== undefined;
  const spaces = audience.spaceIds.flatMap((id) => {
    const space = isMemberOf(id) ? spaceById(context.db, id) : undefined;
    return space ? [{ kind: 'Space', id, name: space.details.name } as const] : [];
  });
  const channels = audience.channelIds.flatMap((id) => {
    const chat = chatById(context.db, id);
    const isSeen =
      chat && (isMemberOf(id) || (chat.type === 'Public' && chat.spaceId && isMemberOf(chat.spaceId)));
    const spaceName = chat?.spaceId ? spaceById(context.db, chat.spaceId)?.details.name : undefined;
    return isSeen ? [{ kind: 'Channel', id, name: chat.details.name ?? '', spaceName } as const] : [];
  });
  const groups = audience.userGroupIds.flatMap((id) => {
    const group = userGroupById(context, id);
    return group?.orgId === caller.orgId ? [{ kind: 'UserGroup', id, name: group.name } as const] : [];
  });
  const sight = sightOf({ context, caller });
  const people = activeMembers(context, caller.orgId, audience.userIds)
    .filter(({ id }) => sight.sees(id))
    .map(({ id, fullName, email }) => ({ kind: 'User', id, name: fullName ?? email ?? '' }) as const);
  return [...spaces, ...channels, ...groups, ...people];
}
