/*
 * Creates two video call rooms in one org, both made by the same person. It looks up a user group
 * and users by name, so it has to run after these are seeded.
 */
import { insertRoom } from '../calls/rooms/room';
import { ServiceContext } from '../core/context';
import { userGroupsOfOrg } from '../groups/user-groups';
import { userIn } from './seed-extras';

/** One call room for everybody, whom visitors may join, and one for a few. */
export function seedRooms(context: ServiceContext, orgId: string): void {
  const idOf = (name: string) => userIn(context, orgId, 'email', `${name}@northwind.example`);
  // Stays a list, so if there is no such group the room is simply open to the single named user.
  const crew = userGroupsOfOrg(context, orgId).filter(({ name }) => name === 'Launch crew');
  // Spread first in both audiences, so that the fields after it replace the empty lists where
  // needed.
  const nobody = { spaceIds: [], channelIds: [], userGroupIds: [], userIds: [] };
  const room = { orgId, createdBy: idOf('ann'), type: 'VideoCall' } as const;
  insertRoom(context.db, {
    ...room,
    name: 'Launch check-in',
    audience: {
      ...nobody,
      audienceType: 'Restricted',
      userGroupIds: crew.map(({ id }) => id),
      userIds: [idOf('mara')],
    },
    allowsVisitors: false,
  });
  insertRoom(context.db, {
    ...room,
    name: 'Daily standup',
    audience: { ...nobody, audienceType: 'Org' },
    allowsVisitors: true,
  });
}
