import type { MessageBlock } from '@common/protocol/chat-records';
import type { Integration, SlashCommandInvocation } from '@common/protocol/org-records';

import { configurationOfBot } from '../../apps/integrations';
import type { ServiceContext } from '../../core/context';
import { HttpError } from '../../core/http-error';
import { askBot } from './bot-calls';

declare module '../../core/context' {
  interface ServiceContext {
    /** Bots that the service answers for by itself, by their address. */
    readonly apps: Map<string, App>;
  }
}

/** A command as its app receives it. */
export interface AppCommand extends SlashCommandInvocation {
  readonly chatId: string;
  readonly userId: string;
  /** The user in whose name the app posts. */
  readonly botUserId: string;
}

export interface AppAnswer {
  /** A text for nobody but the person who gave the command. */
  readonly text?: string;
  readonly isError?: boolean;
  /** A message that the app posts into the chat. */
  readonly message?: readonly MessageBlock[];
}

/** Calls an app. It may be slow, fail, or never answer. */
export type App = (command: AppCommand) => Promise<AppAnswer>;

const LONGEST_WAIT_MS = 5000;

/** Returns the bot's answer. Throws a 502 error if the bot fails or takes too long. */
export async function ask(
  context: ServiceContext,
  bot: Integration,
  command: AppCommand,
): Promise<AppAnswer> {
  const own = context.apps.get(configurationOfBot(bot)?.botEndpointUrl ?? '');
  const { promise: silence, reject } = Promise.withResolvers<never>();
  const timer = setTimeout(() => reject(new Error('The app stays silent.')), LONGEST_WAIT_MS);
  try {
    return await Promise.race([silence, own ? own(command) : askBot(context, bot, command)]);
  } catch {
    throw new HttpError(502, 'The app did not answer.');
  } finally {
    clearTimeout(timer);
  }
}
