import { InternalChatMemberRole, PostingPermission } from '@client/core/records/chat-enums';
import { ChatMembership, InternalChat } from '@client/core/records/chat-records';

import { membershipOf } from '../../store/members/members';

/** Who asks, and the user groups they belong to. */
export interface ChatActor {
  readonly userId: string | undefined;
  readonly userGroupIds: ReadonlySet<string>;
}

const MANAGERS: readonly (InternalChatMemberRole | undefined)[] = ['Owner', 'Administrator', 'Moderator'];

/** What the service checks too; the client only leaves out what would be refused. */
export function isChatPermissionGroupAllowed(
  membership: ChatMembership | undefined,
  { userId, userGroupIds }: ChatActor,
  group: PostingPermission | null | undefined,
  userIds: readonly string[] | null = [],
  allowedGroupIds: readonly string[] | null = [],
): boolean {
  if (!membership || !userId) {
    return false;
  }
  const isManager = MANAGERS.includes(membership.role);
  switch (group) {
    case PostingPermission.AdminsAndModerators:
      return isManager;
    case PostingPermission.AdminsModeratorsAndSpecificUsers:
      return (
        isManager ||
        Boolean(userIds?.includes(userId)) ||
        Boolean(allowedGroupIds?.some((id) => userGroupIds.has(id)))
      );
    case PostingPermission.EveryoneExceptGuests:
      return membership.role !== InternalChatMemberRole.Guest;
    default:
      return true;
  }
}

export function findChatMembership(
  chat: InternalChat | undefined,
  userId: string | undefined,
): ChatMembership | undefined {
  return membershipOf(chat?.memberships, userId);
}

/** `isBlocked`: nobody writes to the product's own bot. */
export function canPostInChat(chat: InternalChat | undefined, actor: ChatActor, isBlocked = false): boolean {
  return (
    !isBlocked &&
    isChatPermissionGroupAllowed(
      findChatMembership(chat, actor.userId),
      actor,
      chat?.groupsThatCanPost,
      chat?.userIdsThatCanPost,
      chat?.userGroupIdsThatCanPost,
    )
  );
}

/** A channel may have a rule of its own for its threads. */
export function canPostInThreadsOf(
  chat: InternalChat | undefined,
  actor: ChatActor,
  isBlocked = false,
): boolean {
  if (!chat?.groupsThatCanPostInThreads) {
    return canPostInChat(chat, actor, isBlocked);
  }
  return (
    !isBlocked &&
    isChatPermissionGroupAllowed(
      findChatMembership(chat, actor.userId),
      actor,
      chat.groupsThatCanPostInThreads,
      chat.userIdsThatCanPostInThreads,
      chat.userGroupIdsThatCanPostInThreads,
    )
  );
}

export function canPinInChat(chat: InternalChat | undefined, actor: ChatActor): boolean {
  return isChatPermissionGroupAllowed(
    findChatMembership(chat, actor.userId),
    actor,
    chat?.groupsThatCanPin,
    chat?.userIdsThatCanPin,
    chat?.userGroupIdsThatCanPin,
  );
}
