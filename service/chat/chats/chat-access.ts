import { MemberRole } from '@common/people/member-roles';

import { Caller } from '../../accounts/caller';
import { hasPermission } from '../../accounts/rights';
import { connectionsAllow } from '../../connections/allowances';
import { ServiceContext } from '../../core/context';
import { notFound } from '../../core/http-error';
import { orgById } from '../../orgs/orgs';
import { Access, Rule, isAllowed } from '../members/access';
import { memberIdsOf, roleIn } from '../members/members';
import { CHANNEL_PERMISSIONS, SPACE_PERMISSIONS } from '../members/roles';
import { Chat, chatById } from './chat';

interface Asking {
  readonly context: ServiceContext;
  readonly caller: Pick<Caller, 'userId'>;
}

/** A chat with its channel (itself, unless it is a thread) and what the caller may do there. */
export interface OpenChat {
  readonly chat: Chat;
  readonly channel: Chat;
  readonly access: Access;
}

const gone = () => notFound('There is no such conversation.');

/** Answers 404 to everybody who isn't a member, and for archived chats unless the caller gives another answer for them. */
export function requireChat(
  { context, caller }: Asking,
  chatId: string,
  whenArchived: () => Error = gone,
): OpenChat {
  const chat = chatById(context.db, chatId);
  const channel = chat?.parentId ? chatById(context.db, chat.parentId) : chat;
  const role = chat && roleIn(context, chat.membersId, caller.userId);
  if (!chat || !channel || !role) {
    throw gone();
  }
  if (chat.archivedAt || channel.archivedAt) {
    throw whenArchived();
  }
  return { chat, channel, access: channelAccess(context, channel, caller.userId, role) };
}

export function channelAccess(
  context: ServiceContext,
  channel: Chat,
  userId: string,
  role: MemberRole,
): Access {
  const spaceRole = channel.spaceId ? roleIn(context, channel.spaceId, userId) : undefined;
  return {
    userId,
    role,
    // In a direct message all people are equal, so no role there gives any rights.
    ofRole: channel.type === 'Direct' ? [] : CHANNEL_PERMISSIONS[role],
    isInherited: (permission) =>
      channel.type !== 'Direct' &&
      ((spaceRole && SPACE_PERMISSIONS[spaceRole].includes(permission)) ||
        hasPermission(context, userId, permission)),
  };
}

const ruleFor = ({ details }: Chat, deed: 'Post' | 'PostInThreads' | 'Pin'): Rule => ({
  group: details[`groupsThatCan${deed}`],
  userIds: details[`userIdsThatCan${deed}`],
  userGroupIds: details[`userGroupIdsThatCan${deed}`],
});

export function mayPost(context: ServiceContext, { chat, channel, access }: OpenChat): boolean {
  if (channel.type === 'Direct') {
    // Nobody writes to the product's own persona.
    const { zibUserId } = orgById(context, channel.orgId);
    return (
      (!zibUserId || !roleIn(context, channel.id, zibUserId)) &&
      connectionsAllow(context, memberIdsOf(context, channel.id), 'allowDirectMessages')
    );
  }
  // Threads follow the channel's rule for posting, unless the channel has one for its threads.
  const hasThreadRule = chat.parentId && channel.details.groupsThatCanPostInThreads;
  return isAllowed(context, access, ruleFor(channel, hasThreadRule ? 'PostInThreads' : 'Post'));
}

export const mayPin = (context: ServiceContext, { channel, access }: OpenChat) =>
  isAllowed(context, access, ruleFor(channel, 'Pin'));
