import { MemberRole } from '@common/people/member-roles';

import { badRequest } from '../../core/http-error';
import { Work, tellUsers } from '../../core/work';
import { memberIdsOfGroup, userGroupById } from '../../groups/user-groups';
import type { GroupMembersChange } from '../../people/people-extension';
import { channelsOf, join, leave } from './joining';
import { memberIdsOf } from './members';
import { Place, isChat, placeById, scopeOf } from './place';

const MOST_GROUPS = 25;

/** Removes people who were in a place only through groups and now have none left there. */
function dropUngranted(work: Work, place: Place, userIds: readonly string[]): void {
  const gone = work.context.db
    .all<{ user_id: string }>(
      `SELECT user_id FROM memberships
       WHERE place_id = ? AND is_direct = 0 AND user_id IN (SELECT value FROM json_each(?)) AND NOT EXISTS (
         SELECT 1 FROM group_grants JOIN user_group_members USING (group_id)
         WHERE group_grants.place_id = memberships.place_id
           AND user_group_members.user_id = memberships.user_id)`,
      place.id,
      JSON.stringify(userIds),
    )
    .map(({ user_id }) => user_id);
  leave(work, place, gone);
}

function announceGroups(work: Work, place: Place): void {
  const members = memberIdsOf(work.context, place.id);
  if (isChat(place)) {
    tellUsers(work, members, { type: 'HalvioChannelUserGroupsChanged', channelId: place.id });
  } else {
    tellUsers(work, members, { type: 'SpaceUserGroupsChanged', spaceId: place.id });
  }
}

const grantIds = ({ context }: Work, placeId: string) =>
  context.db
    .all<{ group_id: string }>('SELECT group_id FROM group_grants WHERE place_id = ?', placeId)
    .map(({ group_id }) => group_id);

export function grantGroups(work: Work, place: Place, groupIds: readonly string[]): void {
  const { id, orgId } = place;
  const ofSpace = isChat(place) && place.spaceId ? grantIds(work, place.spaceId) : null;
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
    join(work, place, memberIdsOfGroup(work.context, groupId), { viaGroup: true });
  }
  if (grantIds(work, id).length > MOST_GROUPS) {
    throw badRequest(`There can be at most ${MOST_GROUPS} groups.`);
  }
  announceGroups(work, place);
}

export function revokeGroup(work: Work, place: Place, groupId: string): void {
  if (!isChat(place)) {
    channelsOf(work, place).forEach((channel) => revokeGroup(work, channel, groupId));
  }
  const { db } = work.context;
  if (db.run('DELETE FROM group_grants WHERE place_id = ? AND group_id = ?', place.id, groupId)) {
    dropUngranted(work, place, memberIdsOfGroup(work.context, groupId));
    announceGroups(work, place);
  }
}

export function setGroupRole(work: Work, place: Place, groupId: string, role: MemberRole): void {
  work.context.db.run(
    'UPDATE group_grants SET role = ? WHERE place_id = ? AND group_id = ?',
    role,
    place.id,
    groupId,
  );
  announceGroups(work, place);
  const userIds = memberIdsOfGroup(work.context, groupId);
  tellUsers(work, userIds, { type: 'ScopedRoleSet', scope: scopeOf(place) });
}

/** People who join a group join its places, spaces first; people who leave it leave them again. */
export function groupMembersChanged(
  work: Work,
  { groupId, addedUserIds, removedUserIds }: GroupMembersChange,
) {
  const { db } = work.context;
  const places = db
    .all<{ place_id: string }>('SELECT place_id FROM group_grants WHERE group_id = ?', groupId)
    .flatMap(({ place_id }) => placeById(db, place_id) ?? [])
    .sort((a, b) => Number(isChat(a)) - Number(isChat(b)));
  for (const place of places) {
    join(work, place, addedUserIds, { viaGroup: true });
    dropUngranted(work, place, removedUserIds);
    // The group may have given them a higher role than their own.
    const members = new Set(memberIdsOf(work.context, place.id));
    const regraded = [...addedUserIds, ...removedUserIds].filter((userId) => members.has(userId));
    tellUsers(work, regraded, { type: 'ScopedRoleSet', scope: scopeOf(place) });
  }
}
