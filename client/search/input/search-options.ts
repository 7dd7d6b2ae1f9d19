import { ViewSpace } from '@client/chat/screen-state/chat-section-utils';
import { isLive, memberIds } from '@client/chat/store/members/members';
import { ChatTypes } from '@common/protocol/chat-enums';
import { ChatMembership, InternalChat, SpaceMembership } from '@common/protocol/chat-records';
import { User } from '@common/protocol/people-records';

import { ChosenFilter } from '../state/search-filter';

type Members = readonly (ChatMembership | SpaceMembership)[] | undefined;
type Chats = ReadonlyMap<string, InternalChat>;
type Picked = Pick<ChosenFilter, 'fromUserIds' | 'spaceIds' | 'channelIds' | 'includeDms'>;

/** A thread has the members of its channel. */
export function getEffectiveMemberships(chat: InternalChat, chats: Chats): readonly ChatMembership[] {
  const place = chat.type === ChatTypes.Thread ? chats.get(chat.parentChannelId ?? '') : chat;
  return place?.memberships ?? [];
}

const hasAny = (members: Members, userIds: ReadonlySet<string>) =>
  members?.some((member) => isLive(member) && userIds.has(member.user.id)) ?? false;

const isDirect = (chat: InternalChat | undefined) => chat?.type === ChatTypes.Direct;

const pickedChats = ({ channelIds }: Picked, chats: Chats) => channelIds.flatMap((id) => chats.get(id) ?? []);

/*
 * The lists of the filters narrow each other. What is picked stays listed, so that it can be taken back.
 */

/** The people whose messages can be chosen: members of a picked space and of a picked chat. */
export function availableUsers(
  users: readonly User[],
  picked: Picked,
  spaces: readonly ViewSpace[],
  chats: Chats,
): readonly User[] {
  const { fromUserIds, spaceIds, channelIds, includeDms } = picked;
  const idsOf = (members: readonly Members[]) => new Set(members.flatMap(memberIds));
  // Anybody may have written a direct message.
  const isOpen = !spaceIds.length || (includeDms && spaces.some(({ id }) => !id));
  const inSpaces = idsOf(
    isOpen ? [] : spaces.filter(({ id }) => spaceIds.includes(id)).map(({ memberships }) => memberships),
  );
  const inChats = idsOf(pickedChats(picked, chats).map((chat) => getEffectiveMemberships(chat, chats)));
  return users.filter(
    ({ id }) =>
      fromUserIds.includes(id) || ((isOpen || inSpaces.has(id)) && (!channelIds.length || inChats.has(id))),
  );
}

/** The spaces, direct messages among them, of which a picked person is a member and which have a picked chat. */
export function availableSpaces(
  spaces: readonly ViewSpace[],
  picked: Picked,
  channels: readonly InternalChat[],
  chats: Chats,
): readonly ViewSpace[] {
  const people = new Set(picked.fromUserIds);
  const places = new Set(pickedChats(picked, chats).map(({ spaceId }) => spaceId || undefined));
  const isOfPeople = ({ id, memberships }: ViewSpace) =>
    id
      ? hasAny(memberships, people)
      : channels.some((chat) => isDirect(chat) && hasAny(chat.memberships, people));
  return spaces.filter(
    (space) =>
      picked.spaceIds.includes(space.id) ||
      ((!people.size || isOfPeople(space)) &&
        (!picked.channelIds.length || places.has(space.id || undefined))),
  );
}

/** The chats of picked people in picked spaces. */
export function availableChannels(
  channels: readonly InternalChat[],
  { fromUserIds, spaceIds, channelIds, includeDms }: Picked,
  chats: Chats,
): readonly InternalChat[] {
  const people = new Set(fromUserIds);
  return channels.filter(
    (chat) =>
      channelIds.includes(chat.id) ||
      ((!people.size || hasAny(getEffectiveMemberships(chat, chats), people)) &&
        (!spaceIds.length ||
          (chat.spaceId ? spaceIds.includes(chat.spaceId) : includeDms && isDirect(chat)))),
  );
}

/** Whether what is picked can lie in direct messages. */
export function shouldIncludeDMs(
  { spaceIds, channelIds }: Pick<Picked, 'spaceIds' | 'channelIds'>,
  chats: Chats,
): boolean {
  if (spaceIds.length && spaceIds.every(Boolean)) {
    return false;
  }
  const isInDirect = (id: string) => {
    const chat = chats.get(id);
    return isDirect(chat?.type === ChatTypes.Thread ? chats.get(chat.parentChannelId ?? '') : chat);
  };
  return !channelIds.length || channelIds.some(isInDirect);
}
