import { badRequest } from '../../core/http-error';
import { Work, tellUsers } from '../../core/work';
import { memberIdsOfGroup, userGroupById } from '../../groups/user-groups';
import type { GroupMembersChange } from '../../people/people-extension';
import { Chat, chatById } from '../chats/chat';
import { Space, spaceById } from '../spaces/space';
import { channelsOf, joinChat, joinSpace, leaveChat, leaveSpace, scopeOf } from './joining';
import { memberIdsOf } from './members';
import { Role } from './roles';

const MOST_GROUPS = 25;

/** A space or channel, as far as its groups are concerned. */
export type GroupPlace = { readonly space: Space } | { readonly channel: Chat };

const recordOf = (place: GroupPlace) => ('space' in place ? place.space : place.channel);

function join(work: Work, place: GroupPlace, userIds: readonly string[]): void {
  if ('space' in place) {
    joinSpace(work, place.space, userIds, { viaGroup: true });
  } else {
    joinChat(work, place.channel, userIds, { viaGroup: true });
  }
}

/** Whoever was there only through groups, and has none left, goes. */
function dropUngranted(work: Work, place: GroupPlace, userIds: readonly string[]): void {
  const gone = work.context.db
    .all<{ user_id: string }>(
      `SELECT user_id FROM memberships
       WHERE place_id = ? AND is_direct = 0 AND user_id IN (SELECT value FROM json_each(?)) AND NOT EXISTS (
         SELECT 1 FROM group_grants JOIN user_group_members USING (group_id)
         WHERE group_grants.place_id = memberships.place_id
           AND user_group_members.user_id = memberships.user_id)`,
      recordOf(place).id,
      JSON.stringify(userIds),
    )
    .map(({ user_id }) => user_id);
  if ('space' in place) {
    leaveSpace(work, place.space, gone);
  } else {
    leaveChat(work, place.channel, gone);
  }
}

function announceGroups(work: Work, place: GroupPlace): void {
  const members = memberIdsOf(work.context, recordOf(place).id);
  if ('space' in place) {
    tellUsers(work, members, { type: 'SpaceUserGroupsChanged', spaceId: place.space.id });
  } else {
    tellUsers(work, members, { type: 'HalvioChannelUserGroupsChanged', channelId: place.channel.id });
  }
}

const grantIds = ({ context }: Work, placeId: string) =>
  context.db
    .all<{ group_id: string }>('SELECT group_id FROM group_grants WHERE place_id = ?', placeId)
    .map(({ group_id }) => group_id);

export function grantGroups(work: Work, place: GroupPlace, groupIds: readonly string[]): void {
  const { id, orgId } = recordOf(place);
  const ofSpace = 'channel' in place && place.channel.spaceId ? grantIds(work, place.channel.spaceId) : null;
  for (const groupId of groupIds) {
    if (userGroupById(work.context, groupId)?.orgId !== orgId) {
      throw badRequest('There is no such group.');
    }
    if (ofSpace && !ofSpace.includes(groupId)) {
      throw badRequest('The group must be added to the space first.');
    }
    work.context.db.run(
      `INSERT OR IGNORE INTO group_grants (place_id, group_id, role) VALUES (?, ?, 'Contributor')`,
      id,
      groupId,
    );
    join(work, place, memberIdsOfGroup(work.context, groupId));
  }
  if (grantIds(work, id).length > MOST_GROUPS) {
    throw badRequest(`There can be at most ${MOST_GROUPS} groups.`);
  }
  announceGroups(work, place);
}

export function revokeGroup(work: Work, place: GroupPlace, groupId: string): void {
  if ('space' in place) {
    channelsOf(work, place.space).forEach((channel) => revokeGroup(work, { channel }, groupId));
  }
  const { db } = work.context;
  if (db.run('DELETE FROM group_grants WHERE place_id = ? AND group_id = ?', recordOf(place).id, groupId)) {
    dropUngranted(work, place, memberIdsOfGroup(work.context, groupId));
    announceGroups(work, place);
  }
}

export function setGroupRole(work: Work, place: GroupPlace, groupId: string, role: Role): void {
  work.context.db.run(
    'UPDATE group_grants SET role = ? WHERE place_id = ? AND group_id = ?',
    role,
    recordOf(place).id,
    groupId,
  );
  announceGroups(work, place);
  const userIds = memberIdsOfGroup(work.context, groupId);
  tellUsers(work, userIds, { type: 'ScopedRoleSet', scope: scopeOf(recordOf(place)) });
}

/** People who join a group join its places, spaces first; people who leave it leave them again. */
export function groupMembersChanged(
  work: Work,
  { groupId, addedUserIds, removedUserIds }: GroupMembersChange,
) {
  const { db } = work.context;
  const places = db
    .all<{ place_id: string }>('SELECT place_id FROM group_grants WHERE group_id = ?', groupId)
    .flatMap(({ place_id }): GroupPlace[] => {
      const space = spaceById(db, place_id);
      const channel = chatById(db, place_id);
      return space ? [{ space }] : channel && !channel.archivedAt ? [{ channel }] : [];
    })
    .sort((a, b) => Number('channel' in a) - Number('channel' in b));
  for (const place of places) {
    join(work, place, addedUserIds);
    dropUngranted(work, place, removedUserIds);
  }
}
