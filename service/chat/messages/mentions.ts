import type { ChatMessage } from '@client/core/records/chat-records';
import { parseDelta } from '@common/messages/delta';
import { extractMentions } from '@common/messages/mentions';

import { ServiceContext } from '../../core/context';
import { memberIdsOfGroup } from '../../groups/user-groups';
import { Chat } from '../chats/chat';
import { memberIdsOf } from '../members/members';
import { textOf } from './message';

/** Whom the text of a message names. */
export function namedIn(message: ChatMessage) {
  const text = textOf(message.body);
  return extractMentions(parseDelta(text) ?? text);
}

/** The members whom a message calls, by name, through a group or all at once; never its author. */
export function mentionedIn(context: ServiceContext, chat: Chat, message: ChatMessage): string[] {
  const { userIds, groupIds, hasChannelMention, hasHereMention } = namedIn(message);
  if (userIds.length + groupIds.length === 0 && !hasChannelMention && !hasHereMention) {
    return [];
  }
  const named = new Set([...userIds, ...groupIds.flatMap((id) => memberIdsOfGroup(context, id))]);
  const present = hasHereMention ? context.events.onlineUserIds(chat.orgId) : undefined;
  return memberIdsOf(context, chat.membersId).filter(
    (id) => id !== message.userId && (hasChannelMention || named.has(id) || present?.has(id)),
  );
}

export function saveMentions({ db }: ServiceContext, message: ChatMessage, userIds: readonly string[]): void {
  db.run('DELETE FROM mentions WHERE message_id = ?', message.id);
  userIds.forEach((userId) =>
    db.run(
      'INSERT INTO mentions (chat_id, user_id, created_at, message_id) VALUES (?, ?, ?, ?)',
      message.chatId,
      userId,
      message.createdDateTime,
      message.id,
    ),
  );
}
