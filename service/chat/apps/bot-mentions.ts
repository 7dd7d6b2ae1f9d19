import type { ChatMessage } from '@client/core/records/chat-records';

import { Work, afterwards } from '../../core/work';
import { Chat } from '../chats/chat';
import { namedIn } from '../messages/mentions';
import { textOf } from '../messages/message';
import { appsIn } from './apps-in-chat';
import { callBot } from './bot-calls';

/**
 * Tells bots of a channel that somebody has named them. Messages of apps call nobody, or two bots could talk for
 * ever.
 */
export function callNamedBots(work: Work, chat: Chat, channel: Chat, message: ChatMessage): void {
  const { userId, isBotMessage, id: messageId } = message;
  const named = new Set(userId && !isBotMessage && channel.type !== 'Direct' ? namedIn(message).userIds : []);
  if (!userId || named.size === 0) {
    return;
  }
  const { context } = work;
  const bots = appsIn(context, chat).filter(
    ({ type, botUser, configuration }) =>
      type === 'Bot' &&
      botUser &&
      named.has(botUser.userId) &&
      !context.apps.has(String(configuration?.['botEndpointUrl'])),
  );
  for (const bot of bots) {
    const news = { type: 'Mention', messageId, text: textOf(message.body) };
    // The bot may be gone for the moment. Then nobody waits for it, and the message is written all the same.
    afterwards(
      work,
      () => void callBot(context, bot, { chatId: chat.id, userId }, news).catch(() => undefined),
    );
  }
}
