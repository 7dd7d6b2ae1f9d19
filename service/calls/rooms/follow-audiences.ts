import type { CallRoomAudience } from '@common/protocol/call-room-records';

import { Work, tellUsers } from '../../core/work';
import type { PeopleExtension } from '../../people/people-extension';
import { roomsOfOrg } from './room';
import { joinersOf } from './room-access';
import { referenceTo } from './room-events';

/** Tells people whose memberships or roles change which rooms they may join now, and which they may not any more. */
export const followAudiences: PeopleExtension = {
  // Admins can change every room that they may join.
  rolesChanged: (work, orgId, userIds) => tell(work, orgId, userIds, () => true),
  groupMembersChanged: (work, { orgId, groupId, addedUserIds, removedUserIds }) =>
    tell(work, orgId, [...addedUserIds, ...removedUserIds], ({ userGroupIds }) =>
      userGroupIds.includes(groupId),
    ),
  placeMembersChanged: (work, { orgId, id }, userIds) =>
    tell(work, orgId, userIds, ({ spaceIds, channelIds }) => [...spaceIds, ...channelIds].includes(id)),
};

function tell(
  work: Work,
  orgId: string,
  userIds: readonly string[],
  isConcerned: (audience: Required<CallRoomAudience>) => boolean,
): void {
  for (const room of roomsOfOrg(work.context.db, orgId).filter(({ audience }) => isConcerned(audience))) {
    const joiners = joinersOf(work.context, room);
    const inside = userIds.filter((id) => joiners.has(id));
    const outside = userIds.filter((id) => !joiners.has(id));
    tellUsers(work, inside, { type: 'CallRoomUpdated', ...referenceTo(room) });
    tellUsers(work, outside, { type: 'CallRoomAccessRemoved', callRoomId: room.id });
  }
}
