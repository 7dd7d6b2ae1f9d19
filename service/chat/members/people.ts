import type { MemberRole } from '@common/people/member-roles';
import type { ScopedRole } from '@common/protocol/permission';

import { permissionsOf } from '../../accounts/rights';
import { ServiceContext } from '../../core/context';
import { Work, tellUsers } from '../../core/work';
import type { PeopleExtension } from '../../people/people-extension';
import { userById } from '../../people/users';
import { findChats } from '../chats/chat';
import { hideQuietChats } from '../chats/quiet-chats';
import { isSnoozed } from '../notifications/global-settings';
import { findSpaces } from '../spaces/space';
import { groupMembersChanged } from './groups';
import { joinSpace, leaveSpace } from './joining';
import { tellRole } from './member-routes';
import { rolesOf } from './members';
import { placeById, scopeOf } from './place';
import { CHANNEL_PERMISSIONS, SPACE_PERMISSIONS } from './roles';

/** How spaces and channels follow people who come and go, and what roles there give them. */
export const followPeople = (context: ServiceContext): PeopleExtension => ({
  scopedRoles: (userId) => scopedRoles(context, userId),
  isDoNotDisturbActive: (userId) => isSnoozed(context, userId),

  hidingTimeChanged: (work, personId) =>
    context.db
      .all<{ id: string }>('SELECT id FROM users WHERE person_id = ? AND removed_at IS NULL', personId)
      .forEach(({ id }) =>
        hideQuietChats(context, id).forEach((internalChatId) =>
          tellUsers(work, [id], { type: 'InternalChatArchived', internalChatId }),
        ),
      ),

  usersAdded: (work, orgId, userIds) => {
    regrade(work, userIds, 'Guest', 'Contributor');
    findSpaces(context.db, 'org_id = ?', orgId)
      .filter(({ details }) => details.autoMembership)
      .forEach((space) => joinSpace(work, space, userIds));
  },
  usersRestricted: (work, _orgId, userIds) => regrade(work, userIds, 'Contributor', 'Guest'),

  // People who leave the org leave its spaces, but stay in direct messages, so that others still see whom
  // they talked to.
  usersRemoved: (work, orgId, userIds) =>
    findSpaces(context.db, 'org_id = ?', orgId).forEach((space) => leaveSpace(work, space, userIds)),

  groupMembersChanged,
});

/** Guests and members have different simple roles, which decide what is open to them. Higher roles stay. */
function regrade(work: Work, userIds: readonly string[], from: MemberRole, to: MemberRole): void {
  const { db } = work.context;
  for (const userId of userIds) {
    const rows = db.all<{ place_id: string }>(
      `UPDATE memberships SET role = ? WHERE user_id = ? AND role = ? AND place_id IN (
         SELECT id FROM spaces UNION ALL SELECT id FROM chats WHERE space_id IS NOT NULL) RETURNING place_id`,
      to,
      userId,
      from,
    );
    rows
      .flatMap(({ place_id }) => placeById(db, place_id) ?? [])
      .forEach((place) => tellRole(work, place, userId, to));
  }
}

/** The roles and permissions of a user in each place, including those that come from higher levels. */
function scopedRoles(context: ServiceContext, userId: string): readonly ScopedRole[] {
  const roles = rolesOf(context, userId);
  const ids = JSON.stringify([...roles.keys()]);
  const mine = 'id IN (SELECT value FROM json_each(?))';
  const spaces = findSpaces(context.db, mine, ids);
  const channels = findChats(context.db, `${mine} AND space_id IS NOT NULL AND archived_at IS NULL`, ids);
  const user = userById(context, userId);
  const everywhere = user ? permissionsOf(user) : [];
  const inSpace = (id: string) => [...SPACE_PERMISSIONS[roles.get(id) ?? 'Guest'], ...everywhere];
  return [
    ...spaces.map((space) => ({ place: space, permissions: inSpace(space.id) })),
    ...channels.map((channel) => ({
      place: channel,
      permissions: [
        ...CHANNEL_PERMISSIONS[roles.get(channel.id) ?? 'Guest'],
        ...inSpace(channel.spaceId ?? ''),
      ],
    })),
  ].map(({ place, permissions }) => ({
    scope: scopeOf(place),
    role: { permissions: [...new Set(permissions)] },
  }));
}
