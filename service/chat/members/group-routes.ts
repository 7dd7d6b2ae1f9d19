import { MemberRole } from '@common/people/member-roles';
import type { RepresentedUserGroup, UserGroupAssignment } from '@common/protocol/group-access-records';
import type { GroupType } from '@common/protocol/people-records';

import { hasPermission } from '../../accounts/rights';
import { Endpoints } from '../../core/endpoints';
import { notFound } from '../../core/http-error';
import { userGroupById } from '../../groups/user-groups';
import { chatById } from '../chats/chat';
import { requireChat } from '../chats/chat-access';
import { spaceById } from '../spaces/space';
import { rolesOf } from './members';

/** Lists the groups of a chat, and the places that a group gives access to. */
export function groupRoutes(on: Endpoints): void {
  on.get('/internalchats/:chatId/representedUserGroups', (call): RepresentedUserGroup[] => {
    const { chat } = requireChat(call, call.params.chatId);
    const groups = call.context.db.all<{ id: string; name: string; groupType: GroupType; userIds: string }>(
      `SELECT user_groups.id, name, group_type AS groupType,
         json_group_array(user_id ORDER BY user_group_members.rowid) AS userIds
       FROM memberships JOIN user_group_members USING (user_id) JOIN user_groups ON user_groups.id = group_id
       WHERE place_id = ? GROUP BY user_groups.id ORDER BY user_groups.rowid`,
      chat.membersId,
    );
    return groups.map(({ userIds, ...group }) => ({
      ...group,
      representedMemberUserIds: JSON.parse(userIds),
    }));
  });

  on.get('/userGroups/:groupId/assignments', ({ context, caller, params }): UserGroupAssignment[] => {
    if (userGroupById(context, params.groupId)?.orgId !== caller.orgId) {
      throw notFound('There is no such group.');
    }
    const grants = context.db.all<{ place_id: string; role: MemberRole }>(
      'SELECT place_id, role FROM group_grants WHERE group_id = ?',
      params.groupId,
    );
    // Somebody who doesn't administer the org learns only of places that they are in.
    const own = rolesOf(context, caller.userId);
    const seesAll = hasPermission(context, caller.userId, 'halvio.space_membership|update');
    const seen = grants.filter(({ place_id }) => seesAll || own.has(place_id));
    const channels = seen.flatMap(({ place_id, role }) => {
      const channel = chatById(context.db, place_id);
      return channel && !channel.archivedAt
        ? [
            {
              channelId: channel.id,
              channelName: channel.details.name,
              channelType: channel.type,
              role,
              channel,
            },
          ]
        : [];
    });
    return seen.flatMap(({ place_id, role }) => {
      const space = spaceById(context.db, place_id);
      return space
        ? [
            {
              spaceId: space.id,
              spaceName: space.details.name,
              role: role === 'Moderator' ? ('Contributor' as const) : role,
              channels: channels
                .filter(({ channel }) => channel.spaceId === space.id)
                .map(({ channel: _channel, ...assignment }) => assignment),
            },
          ]
        : [];
    });
  });
}
