import { parseDelta } from '@common/messages/delta';
import { ExtractedMentions, extractMentions, withoutCode } from '@common/messages/mentions';
import type { ChatMessage } from '@common/protocol/chat-records';

import { ServiceContext } from '../../core/context';
import { memberIdsOfGroup } from '../../groups/user-groups';
import { Chat } from '../chats/chat';
import { memberIdsOf } from '../members/members';
import { textOf } from './message';

/** Whom the text of a message names. In code nobody is meant. */
export function namedIn(message: ChatMessage): ExtractedMentions {
  const text = textOf(message.body);
  return extractMentions(parseDelta(text) ?? withoutCode(text));
}

/** The members whom a message calls, by name, through a group or all at once; never its author. */
export function mentionedIn(
  context: ServiceContext,
  chat: Chat,
  message: ChatMessage,
  { userIds, groupIds, hasChannelMention, hasHereMention } = namedIn(message),
): string[] {
  if (userIds.length + groupIds.length === 0 && !hasChannelMention && !hasHereMention) {
    return [];
  }
  const named = new Set([...userIds, ...groupIds.flatMap((id) => memberIdsOfGroup(context, id))]);
  const present = hasHereMention ? context.events.onlineUserIds(chat.orgId) : undefined;
  return memberIdsOf(context, chat.membersId).filter(
    (id) => id !== message.userId && (hasChannelMention || named.has(id) || present?.has(id)),
  );
}

function except(all: readonly string[], others: readonly string[]): string[] {
  const left = new Set(others);
  return all.filter((id) => !left.has(id));
}

const without = (named: ExtractedMentions, others: ExtractedMentions): ExtractedMentions => ({
  userIds: except(named.userIds, others.userIds),
  groupIds: except(named.groupIds, others.groupIds),
  channelIds: [],
  hasChannelMention: named.hasChannelMention && !others.hasChannelMention,
  hasHereMention: named.hasHereMention && !others.hasHereMention,
});

/**
 * Whom a message calls after an edit. Mentions that stay in the text keep the people whom they had called, though others
 * may be online or in a group by now.
 */
export function mentionedAfterEdit(
  context: ServiceContext,
  chat: Chat,
  before: ChatMessage,
  edited: ChatMessage,
): string[] {
  const [then, now] = [namedIn(before), namedIn(edited)];
  const added = without(now, then);
  /** Whoever was online could have been called by "@here". */
  const reachedBy = (named: ExtractedMentions) =>
    new Set(
      mentionedIn(context, chat, edited, {
        ...named,
        hasChannelMention: named.hasChannelMention || named.hasHereMention,
      }),
    );
  const [dropped, staying] = [reachedBy(without(then, now)), reachedBy(without(now, added))];
  const called = context.db
    .all<{ id: string }>('SELECT user_id AS id FROM mentions WHERE message_id = ?', edited.id)
    .filter(({ id }) => !dropped.has(id) || staying.has(id))
    .map(({ id }) => id);
  return [...new Set([...called, ...mentionedIn(context, chat, edited, added)])];
}

export function saveMentions({ db }: ServiceContext, message: ChatMessage, userIds: readonly string[]): void {
  db.run('DELETE FROM mentions WHERE message_id = ?', message.id);
  db.run(
    `INSERT INTO mentions (chat_id, user_id, created_at, message_id)
     SELECT ?, value, ?, ? FROM json_each(?) ORDER BY value`,
    message.chatId,
    message.createdDateTime,
    message.id,
    JSON.stringify(userIds),
  );
}
