import { isAllowedMember } from '@common/people/is-allowed-member';
import { ChatTypes, InternalChatMemberRole, PostingPermission } from '@common/protocol/chat-enums';
import { ChatMembership, InternalChat } from '@common/protocol/chat-records';

import { membershipOf } from '../../store/members/members';

/** Who asks, and the user groups they belong to. */
export interface ChatActor {
  readonly userId: string | undefined;
  readonly userGroupIds: ReadonlySet<string>;
}

const MANAGERS: readonly (InternalChatMemberRole | undefined)[] = ['Owner', 'Administrator', 'Moderator'];

/**
 * Whether a rule allows somebody something. The service checks the same; here it hides what would be refused.
 */
export function isChatPermissionGroupAllowed(
  membership: ChatMembership | undefined,
  { userId, userGroupIds }: ChatActor,
  group: PostingPermission | null | undefined,
  userIds?: readonly string[] | null,
  allowedGroupIds?: readonly string[] | null,
): boolean {
  if (!membership || !userId) {
    return false;
  }
  const isManager = MANAGERS.includes(membership.role);
  switch (group) {
    case PostingPermission.AdminsAndModerators:
      return isManager;
    case PostingPermission.AdminsModeratorsAndSpecificUsers:
      return isManager || isAllowedMember(userId, userGroupIds, userIds, allowedGroupIds);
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

function isAllowed(
  chat: InternalChat | undefined,
  actor: ChatActor,
  deed: 'Post' | 'PostInThreads' | 'Pin',
): boolean {
  return isChatPermissionGroupAllowed(
    findChatMembership(chat, actor.userId),
    actor,
    chat?.[`groupsThatCan${deed}`],
    chat?.[`userIdsThatCan${deed}`],
    chat?.[`userGroupIdsThatCan${deed}`],
  );
}

/** Whether everybody else in this direct message has been deleted, so that nobody would read or answer. */
export function isLeftAlone(chat: InternalChat | undefined, userId: string | undefined): boolean {
  const others = (chat?.memberships ?? []).filter(({ user }) => user.id !== userId);
  return (
    chat?.type === ChatTypes.Direct &&
    others.length > 0 &&
    others.every(({ user }) => user.isActive === false)
  );
}

/** Whether the person may write here. `isBlocked` is for direct messages that nobody writes any more. */
export function canPostInChat(chat: InternalChat | undefined, actor: ChatActor, isBlocked = false): boolean {
  return !isBlocked && !isLeftAlone(chat, actor.userId) && isAllowed(chat, actor, 'Post');
}

/** A channel may have a rule of its own for its threads. */
export function canPostInThreadsOf(
  chat: InternalChat | undefined,
  actor: ChatActor,
  isBlocked = false,
): boolean {
  return (
    !isBlocked &&
    !isLeftAlone(chat, actor.userId) &&
    isAllowed(chat, actor, chat?.groupsThatCanPostInThreads ? 'PostInThreads' : 'Post')
  );
}

export function canPinInChat(chat: InternalChat | undefined, actor: ChatActor): boolean {
  return isAllowed(chat, actor, 'Pin');
}
