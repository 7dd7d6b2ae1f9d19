import type { ChatMessage } from '@common/protocol/chat-records';

import { Work, afterwards } from '../../core/work';
import { namedIn } from '../messages/mentions';
import { textOf } from '../messages/message';
import type { Conversation } from '../messages/posting';
import { appsIn } from './apps-in-chat';
import { callBot } from './bot-calls';

/**
 * Tells bots of a channel that somebody has named them, after an edit only those that weren't named `before`. Messages
 * of apps call nobody, or two bots could talk for ever.
 */
export function callNamedBots(
  work: Work,
  { chat, channel }: Conversation,
  message: ChatMessage,
  before?: ChatMessage,
): void {
  const { userId, isBotMessage, id: messageId } = message;
  if (!userId || isBotMessage || channel.type === 'Direct') {
    return;
  }
  const known = before ? namedIn(before).userIds : [];
  const named = namedIn(message).userIds.filter((id) => !known.includes(id));
  if (named.length === 0) {
    return;
  }
  const { context } = work;
  const bots = appsIn(context, chat).filter(
    ({ type, botUser, configuration }) =>
      type === 'Bot' &&
      botUser &&
      named.includes(botUser.userId) &&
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
