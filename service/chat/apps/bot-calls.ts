import { createHmac, randomUUID } from 'node:crypto';

import type { Integration } from '@common/protocol/org-records';

import { signingSecretOf } from '../../apps/credentials';
import { configurationOfBot } from '../../apps/integrations';
import { ServiceContext } from '../../core/context';
import { isFlag, isLongText, readFields } from '../../core/fields';
import { parseJson } from '../../core/http';
import { userById } from '../../people/users';
import type { AppAnswer, AppCommand } from './app';

/** What every request to a bot tells, whatever it is about. */
interface Occasion {
  readonly chatId: string;
  /** The person who calls the bot. */
  readonly userId: string;
}

/** Sends a command to the address of its bot. */
export async function askBot(
  context: ServiceContext,
  bot: Integration,
  { command, text, chatId, userId }: AppCommand,
): Promise<AppAnswer> {
  const answer = await callBot(context, bot, { chatId, userId }, { type: 'SlashCommand', command, text });
  if (!answer.trim()) {
    return {};
  }
  const { message, ...fields } = readFields(parseJson(answer), {
    text: isLongText,
    isError: isFlag,
    message: isLongText,
  });
  return { ...fields, ...(message?.trim() && { message: [{ type: 'TextMessageBlock', text: message }] }) };
}

/** Calls a bot and returns the body of its answer. The signature covers exactly what is sent. */
export async function callBot(
  context: ServiceContext,
  bot: Integration,
  { chatId: channelId, userId }: Occasion,
  news: Readonly<Record<string, unknown>>,
): Promise<string> {
  const address = configurationOfBot(bot)?.botEndpointUrl;
  const secret = signingSecretOf(context, bot.id);
  if (!address || !secret) {
    throw new Error('The bot has no address, or no credentials yet.');
  }
  const body = JSON.stringify({
    id: randomUUID(),
    sentAt: new Date().toISOString(),
    ...news,
    channelId,
    postUrl: `${context.url}/api/bots/channels/${encodeURIComponent(channelId)}/messages`,
    user: { id: userId, name: userById(context, userId)?.fullName ?? '' },
  });
  const { status, text } = await context.outside.post(address, body, {
    'Content-Type': 'application/json',
    'X-Halvio-Signature': createHmac('sha256', secret).update(body).digest('hex'),
  });
  if (status < 200 || status > 299) {
    throw new Error(`The bot answered ${status}.`);
  }
  return text;
}
