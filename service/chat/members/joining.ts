import { MemberRole, startingRole } from '@common/people/member-roles';
import type { MemberUser } from '@common/protocol/chat-socket-events';
import type { ServerEvent } from '@common/protocol/server-event';

import { badRequest, forbidden } from '../../core/http-error';
import { Work, tellUsers } from '../../core/work';
import { joinedIds, memberPerson, usersByIds } from '../../people/users';
import { Listener } from '../../realtime/event-hub';
import { announceActivityWithin } from '../activity/activity-changes';
import { Chat, findChats } from '../chats/chat';
import { nextTime } from '../clock';
import { withdrawRequests } from '../requests/open-requests';
import { ensureBuiltInSections, removeFromSection, removeSectionsOf } from '../sections/sections';
import { Space } from '../spaces/space';
import { forgetFormerRole, rememberRole, restorableRole } from './former-roles';
import { memberIdsOf, membersOf, roleIn } from './members';
import { Place, isChat, scopeOf } from './place';

interface Joining {
  /** Without a role everybody starts as a contributor, and people from outside as guests. */
  readonly role?: MemberRole;
  readonly viaGroup?: boolean;
  /** The person who adds them. Former members get their old role back, as far as this person may grant it. */
  readonly addedBy?: string;
}

/**
 * Adds members and returns those who are new, with their roles. People of other orgs and former ones are left
 * out.
 */
function insertMembers(
  work: Work,
  place: Place,
  userIds: readonly string[],
  { role, viaGroup, addedBy }: Joining,
): MemberUser[] {
  const { context } = work;
  const { db } = context;
  const inOrg = db.all<{ id: string }>(
    `SELECT id FROM users WHERE org_id = ? AND removed_at IS NULL AND id IN (SELECT value FROM json_each(?))`,
    place.orgId,
    JSON.stringify(userIds),
  );
  const users = new Map(
    usersByIds(
      context,
      inOrg.map(({ id }) => id),
    ).map((user) => [user.id, user]),
  );
  const added = [...new Set(userIds)].flatMap((id) => {
    const user = users.get(id);
    if (!user) {
      return [];
    }
    const restored = addedBy && restorableRole(context, place, id, addedBy);
    const ownRole = role ?? (restored || startingRole(user));
    const isNew = db.run(
      `INSERT OR IGNORE INTO memberships (place_id, user_id, role, is_direct, joined_at) VALUES (?, ?, ?, ?, ?)`,
      place.id,
      id,
      ownRole,
      viaGroup ? 0 : 1,
      nextTime(),
    );
    if (!isNew && !viaGroup) {
      db.run('UPDATE memberships SET is_direct = 1 WHERE place_id = ? AND user_id = ?', place.id, id);
    }
    if (!isNew) {
      return [];
    }
    forgetFormerRole(db, place.id, id);
    return [{ ...memberPerson(user), role: roleIn(context, place.id, id) ?? ownRole }];
  });
  announceMembers(
    work,
    place,
    added.map(({ id }) => id),
  );
  return added;
}

function deleteMembers(work: Work, place: Place, userIds: readonly string[]): string[] {
  const { db } = work.context;
  withdrawRequests(work, place, userIds);
  const gone = userIds.filter((userId) => {
    rememberRole(db, place.id, userId);
    return db.run('DELETE FROM memberships WHERE place_id = ? AND user_id = ?', place.id, userId);
  });
  announceMembers(work, place, gone);
  return gone;
}

function announceMembers(work: Work, place: Place, userIds: readonly string[]): void {
  if (userIds.length > 0) {
    work.context.peopleExtensions.forEach((extension) =>
      extension.placeMembersChanged?.(work, place, userIds),
    );
  }
}

/**
 * Tells everybody in a place who is new. The new ones get only themselves, since their pages read the place anyway: where
 * thousands come at once, each would get a list of thousands.
 */
function tellOfNewMembers(
  work: Work,
  place: Place,
  users: readonly MemberUser[],
  eventOf: (users: readonly MemberUser[]) => ServerEvent,
): void {
  const added = new Map(users.map((user) => [user.id, user]));
  const instead = ({ userId }: Listener) => {
    const own = added.get(userId);
    return own && eventOf([own]);
  };
  work.publish({ userIds: memberIdsOf(work.context, place.id), instead }, eventOf(users));
}

export function joinChat(work: Work, chat: Chat, userIds: readonly string[], joining: Joining = {}): void {
  const users = insertMembers(work, chat, userIds, joining);
  if (users.length === 0) {
    return;
  }
  tellOfNewMembers(work, chat, users, (told) => ({
    type: 'InternalChatMembersAdded',
    internalChatId: chat.id,
    chatType: chat.type,
    users: told,
  }));
  if (chat.spaceId) {
    const ids = users.map(({ id }) => id);
    tellUsers(work, ids, { type: 'ScopedRoleSet', scope: scopeOf(chat) });
  }
}

export function leaveChat(work: Work, chat: Chat, userIds: readonly string[]): void {
  const before = memberIdsOf(work.context, chat.id);
  const gone = deleteMembers(work, chat, userIds);
  if (gone.length === 0) {
    return;
  }
  gone.forEach((userId) => {
    removeFromSection(work, userId, chat.id);
    work.context.db.run(
      'DELETE FROM read_marks WHERE user_id = ? AND chat_id IN (SELECT id FROM chats WHERE members_id = ?)',
      userId,
      chat.id,
    );
  });
  tellUsers(work, before, { type: 'InternalChatMembersRemoved', internalChatId: chat.id, userIds: gone });
  tellUsers(work, gone, { type: 'ScopedRoleRemoved', scope: scopeOf(chat) });
  announceActivityWithin(work, chat, gone);
}

/** Adds people to a space, and to its channels that take every member. */
export function joinSpace(work: Work, space: Space, userIds: readonly string[], joining: Joining = {}): void {
  const users = insertMembers(work, space, userIds, joining);
  if (users.length === 0) {
    return;
  }
  const ids = users.map(({ id }) => id);
  tellOfNewMembers(work, space, users, (told) => ({
    type: 'SpaceMembersAdded',
    spaceId: space.id,
    users: told.map((user) => ({ ...user, role: user.role === 'Moderator' ? 'Contributor' : user.role })),
  }));
  tellUsers(work, ids, { type: 'ScopedRoleSet', scope: scopeOf(space) });
  ids.forEach((userId) => ensureBuiltInSections(work, userId));
  channelsOf(work, space)
    .filter(({ details }) => details.autoMembership)
    .forEach((channel) => joinChat(work, channel, ids, { addedBy: joining.addedBy }));
}

/** Removes people from a space and from all its channels. */
export function leaveSpace(work: Work, space: Space, userIds: readonly string[]): void {
  const before = memberIdsOf(work.context, space.id);
  channelsOf(work, space).forEach((channel) => leaveChat(work, channel, userIds));
  const gone = deleteMembers(work, space, userIds);
  if (gone.length > 0) {
    gone.forEach((userId) => removeSectionsOf(work, userId, space.id));
    tellUsers(work, before, { type: 'SpaceMembersRemoved', spaceId: space.id, userIds: gone });
    tellUsers(work, gone, { type: 'ScopedRoleRemoved', scope: scopeOf(space) });
  }
}

export function join(work: Work, place: Place, userIds: readonly string[], joining?: Joining): void {
  if (isChat(place)) {
    joinChat(work, place, userIds, joining);
  } else {
    joinSpace(work, place, userIds, joining);
  }
}

export function leave(work: Work, place: Place, userIds: readonly string[]): void {
  if (isChat(place)) {
    leaveChat(work, place, userIds);
  } else {
    leaveSpace(work, place, userIds);
  }
}

export const channelsOf = ({ context }: Work, space: Space) =>
  findChats(context.db, 'space_id = ? AND archived_at IS NULL AND parent_id IS NULL', space.id);

/**
 * Refuses if the place would be left without an owner or without anybody, or if a group keeps the person
 * there.
 */
export function requireMayGo(work: Work, placeId: string, userId: string): void {
  const members = membersOf(work.context, placeId);
  const member = members.find((one) => one.userId === userId);
  if (!member) {
    throw badRequest('This person is not a member.');
  }
  if (member.viaUserGroups.length > 0) {
    throw forbidden('The membership comes from a group.');
  }
  const joined = joinedIds(
    work.context,
    members.map((one) => one.userId),
  );
  if (joined.every((id) => id === userId)) {
    throw forbidden('Nobody would be left.');
  }
  requireOtherOwner(work, placeId, userId);
}

export function requireOtherOwner({ context }: Work, placeId: string, userId: string): void {
  const owners = membersOf(context, placeId).filter(({ role }) => role === 'Owner');
  const joined = joinedIds(
    context,
    owners.map((owner) => owner.userId),
  );
  if (joined.length === 1 && joined[0] === userId) {
    throw forbidden('Another owner must be assigned before.');
  }
}
