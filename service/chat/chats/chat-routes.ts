import type { ChatThreadSummary } from '@common/protocol/chat-records';
import type { EditableChatField } from '@common/protocol/chat-socket-events';

import { requirePermission } from '../../accounts/rights';
import { Call, Endpoints } from '../../core/endpoints';
import {
  isCount,
  isFlag,
  isIdList,
  isName,
  isOneOf,
  isText,
  orNull,
  readFields,
  readPatch,
  requiredField,
} from '../../core/fields';
import { badRequest, forbidden, found } from '../../core/http-error';
import { Work, tellUsers } from '../../core/work';
import { announceActivityOf, announceActivityWithin } from '../activity/activity-changes';
import { nextTime } from '../clock';
import { isAllowed, requireRight } from '../members/access';
import { joinChat } from '../members/joining';
import { shareMembers } from '../members/member-cache';
import { memberIdsOf } from '../members/members';
import { findMessages, saveMessage } from '../messages/message';
import { chatPaths } from '../paths';
import { chatQuery, checkFilter } from '../queries';
import { withdrawRequests } from '../requests/open-requests';
import { requireSpace, spaceRule } from '../spaces/space';
import { Chat, chatRecords, findChats, threadsOf } from './chat';
import { OpenChat, requireChat } from './chat-access';
import { createChannel, createOtherChat } from './making-chats';
import { hideQuietChats } from './quiet-chats';

const CHANNEL = '/spaces/:spaceId/channels/:chatId';
const MY_CHATS = '/user/internalchats';

/** Chats that the bound user belongs to; threads belong to the members of their parent. */
const MINE = `members_id IN (SELECT place_id FROM memberships WHERE user_id = ?) AND archived_at IS NULL`;

export function conversationRoutes(on: Endpoints): void {
  on.get(MY_CHATS, ({ context, caller, query, reply }) => {
    const { type, withMembers } = chatQuery(query);
    hideQuietChats(context, caller.userId);
    const chats = findChats(
      context.db,
      `members_id IN (SELECT place_id FROM memberships WHERE user_id = ? AND is_hidden = 0)
       AND archived_at IS NULL AND type ${type?.isEqual ? '=' : '<>'} ?`,
      caller.userId,
      type?.name ?? '',
    );
    shareMembers(reply);
    return chatRecords(context, chats, { withMembers });
  });

  on.get(`${MY_CHATS}/:chatId`, (call) => {
    const { chat } = requireChat(call, call.params.chatId);
    return chatRecords(call.context, [chat], chatQuery(call.query))[0];
  });

  on.get('/internalchats', (call) => {
    const { context, caller } = call;
    const { type, id, withMembers } = chatQuery(call.query);
    if (!type?.isEqual) {
      throw badRequest('The filter must name a type.');
    }
    const chats =
      type.name === 'Public'
        ? browsableChannels(call, id)
        : findChats(
            context.db,
            `${MINE} AND type = ? AND (? IS NULL OR id = ?3)`,
            caller.userId,
            type.name,
            id ?? null,
          );
    return chatRecords(context, chats, { withMembers });
  });

  on.create('/spaces/:spaceId/channels', createChannel);
  on.create('/internalchats', createOtherChat);
  on.patch([CHANNEL, '/internalchats/:chatId'], editChat);
  on.post([`${CHANNEL}/archive`, '/internalchats/:chatId/archivechat'], (call) => {
    const opened = requireChat(call, call.params.chatId);
    if (opened.chat.type === 'Thread') {
      requireThreadRight(opened, ['Owner']);
    } else {
      requireRight(opened.access, 'halvio.channel|archive');
    }
    archiveChat(call, opened.chat);
  });

  on.post(`${MY_CHATS}/:chatId/setVisibility`, (call) => {
    const { chat } = requireChat(call, call.params.chatId);
    const isVisible = requiredField(call.body, 'isVisible', isFlag);
    if (chat.type !== 'Direct') {
      throw badRequest('Only direct messages can be hidden.');
    }
    call.context.db.run(
      'UPDATE memberships SET is_hidden = ? WHERE place_id = ? AND user_id = ?',
      Number(!isVisible),
      chat.id,
      call.caller.userId,
    );
    // What is unread in a hidden conversation doesn't count.
    announceActivityWithin(call, chat, [call.caller.userId]);
  });

  on.get(chatPaths('/threadsummaries'), (call) => {
    checkFilter(call.query);
    const { chat } = requireChat(call, call.params.chatId);
    return threadsOf(call.context.db, chat.id).map((thread) => summaryOf(call, thread));
  });

  on.post(`${CHANNEL}/user/membership`, (call) => {
    const { chatId } = call.params;
    const channel = found(browsableChannels(call, chatId)[0], 'There is no such channel.');
    joinChat(call, channel, [call.caller.userId]);
  });
}

/** Public channels in the caller's spaces, where the space allows them to browse. */
function browsableChannels(call: Call, id?: string): Chat[] {
  const { context, caller } = call;
  const channels = findChats(
    context.db,
    `type = 'Public' AND archived_at IS NULL AND (? IS NULL OR chats.id = ?1)
     AND space_id IN (SELECT place_id FROM memberships WHERE user_id = ?)`,
    id ?? null,
    caller.userId,
  );
  const mine = new Set(
    context.db
      .all<{ place_id: string }>('SELECT place_id FROM memberships WHERE user_id = ?', caller.userId)
      .map(({ place_id }) => place_id),
  );
  const openSpaces = new Set(
    [...new Set(channels.map(({ spaceId }) => spaceId ?? ''))].filter((spaceId) => {
      const { space, access } = requireSpace(call, spaceId);
      return isAllowed(context, access, spaceRule(space, 'BrowsePublicChannels'));
    }),
  );
  return channels.filter((channel) => mine.has(channel.id) || openSpaces.has(channel.spaceId ?? ''));
}

function summaryOf({ context }: Work, thread: Chat): ChatThreadSummary {
  const [lastMessage] = findMessages(context.db, 'chat_id = ? ORDER BY created_at DESC LIMIT 1', thread.id);
  const authors = context.db.all<{ author_id: string }>(
    `SELECT author_id FROM messages WHERE chat_id = ? AND author_id IS NOT NULL
     GROUP BY author_id ORDER BY min(created_at)`,
    thread.id,
  );
  return {
    id: thread.id,
    name: thread.details.name,
    createdDateTime: thread.createdAt,
    ...(lastMessage && { lastMessage }),
    participants: authors.map(({ author_id }) => author_id),
  };
}

/** A thread can be changed by whoever started it, and by people with one of these roles in its channel. */
function requireThreadRight({ chat, access }: OpenChat, roles: readonly string[]): void {
  if (chat.createdBy !== access.userId && !roles.includes(access.role)) {
    throw forbidden();
  }
}

const isPostingRule = isOneOf(
  'Everyone',
  'EveryoneExceptGuests',
  'AdminsAndModerators',
  'AdminsModeratorsAndSpecificUsers',
);

const EDITABLE = {
  name: isName,
  purpose: orNull(isText),
  channelColor: isCount,
  areReactionsEnabled: isFlag,
  isMandatory: isFlag,
  autoMembership: isFlag,
  groupsThatCanPost: isPostingRule,
  userIdsThatCanPost: orNull(isIdList),
  userGroupIdsThatCanPost: orNull(isIdList),
  groupsThatCanPin: isPostingRule,
  userIdsThatCanPin: orNull(isIdList),
  userGroupIdsThatCanPin: orNull(isIdList),
  groupsThatCanPostInThreads: orNull(isPostingRule),
  userIdsThatCanPostInThreads: orNull(isIdList),
  userGroupIdsThatCanPostInThreads: orNull(isIdList),
} satisfies Record<EditableChatField, unknown>;

/** Clients send their whole record; fields that can't be edited are ignored. */
function editChat(call: Call<'chatId'>): unknown {
  const opened = requireChat(call, call.params.chatId);
  const { chat } = opened;
  const { context } = call;
  if (chat.type === 'Thread') {
    requireThreadRight(opened, ['Owner', 'Administrator']);
  } else {
    requireRight(opened.access, 'halvio.channel|update');
  }
  const changes = readPatch(call.body, EDITABLE);
  const { type = chat.type } = readFields(call.body, {
    type: isOneOf('Public', 'Private', 'Direct', 'Thread'),
  });
  const isConverted = type !== chat.type;
  if (isConverted && (!chat.spaceId || (type !== 'Public' && type !== 'Private') || chat.type === 'Thread')) {
    throw badRequest('Only channels can be converted.');
  }
  if (isConverted && type === 'Public') {
    requirePermission(context, call.caller, 'halvio.channel|convert_private_to_public');
  }
  const details = { ...chat.details, ...changes };
  context.db.run(
    'UPDATE chats SET type = ?, record = ? WHERE id = ?',
    type,
    JSON.stringify(details),
    chat.id,
  );
  const edited = { ...chat, type, details };
  if (chat.spaceId && details.autoMembership && !chat.details.autoMembership) {
    joinChat(call, edited, memberIdsOf(context, chat.spaceId));
  }
  if (type === 'Private') {
    hideFromOthers(call, chat);
  }
  tellUsers(call, memberIdsOf(context, chat.membersId), {
    type: 'InternalChatUpdated',
    internalChatId: chat.id,
    chatType: type,
    ...details,
  });
  return chatRecords(context, [edited], { withMembers: true })[0];
}

/** Archives a chat and its threads. The message that a thread was started on can get a new one. */
export function archiveChat(work: Work, chat: Chat): void {
  const { db } = work.context;
  threadsOf(db, chat.id).forEach((thread) => archiveChat(work, thread));
  withdrawRequests(work, chat);
  db.run('UPDATE chats SET archived_at = ? WHERE id = ?', nextTime(), chat.id);
  if (chat.parentMessageId) {
    const [parent] = findMessages(db, 'id = ?', chat.parentMessageId);
    if (parent) {
      saveMessage(db, { ...parent, childThreadId: null });
    }
  }
  tellUsers(work, memberIdsOf(work.context, chat.membersId), {
    type: 'InternalChatArchived',
    internalChatId: chat.id,
  });
  announceActivityOf(work, chat, memberIdsOf(work.context, chat.membersId));
  hideFromOthers(work, chat);
}

/** People of the space who look at a public channel without being members have to learn that it is gone. */
function hideFromOthers(work: Work, { id, type, spaceId }: Chat): void {
  if (type === 'Public' && spaceId) {
    const memberIds = new Set(memberIdsOf(work.context, id));
    const otherIds = memberIdsOf(work.context, spaceId).filter((userId) => !memberIds.has(userId));
    tellUsers(work, otherIds, { type: 'InternalChatArchived', internalChatId: id });
  }
}
