import { MemberRole } from '@common/people/member-roles';
import type { Permission } from '@common/protocol/permission';

import { ServiceContext } from '../../core/context';
import { Database } from '../../core/database';
import { Chat, chatById } from '../chats/chat';
import { channelAccess } from '../chats/chat-access';
import { Space, spaceAccess, spaceById } from '../spaces/space';
import { Access, mayManage } from './access';
import { roleIn } from './members';

/** A space or a chat: what has members and groups. */
export type Place = Space | Chat;

export const isChat = (place: Place): place is Chat => 'spaceId' in place;

/** How clients name the place in which a role holds. */
export const scopeOf = (place: Place) =>
  isChat(place)
    ? `orgs/${place.orgId}/spaces/${place.spaceId}/channels/${place.id}`
    : `orgs/${place.orgId}/spaces/${place.id}`;

/** What a user may do in a place. People who aren't members may still have rights from the space or org. */
export function accessTo(context: ServiceContext, place: Place, userId: string): Access {
  const role = roleIn(context, place.id, userId) ?? 'Guest';
  return isChat(place) ? channelAccess(context, place, userId, role) : spaceAccess(context, userId, role);
}

const rightToGrant = (place: Place): Permission =>
  isChat(place) ? 'halvio.channel_membership_role|update' : 'halvio.space_membership_role|update';

/** The space or chat with this id; nothing if it is archived. */
export function placeById(db: Database, id: string): Place | undefined {
  const chat = chatById(db, id);
  return chat ? (chat.archivedAt ? undefined : chat) : spaceById(db, id);
}

/** Whether a user may give and take all these roles in a place. */
export const mayGrant = (
  context: ServiceContext,
  place: Place,
  userId: string,
  roles: readonly MemberRole[],
): boolean => mayManage(accessTo(context, place, userId), rightToGrant(place), roles);
