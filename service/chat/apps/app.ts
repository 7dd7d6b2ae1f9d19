import type { MessageBlock } from '@client/core/records/chat-records';
import type { SlashCommandInvocation } from '@client/core/records/org-records';

import { HttpError } from '../../core/http-error';

declare module '../../core/context' {
  interface ServiceContext {
    /** The apps that answer commands, by the id of their catalog entry. */
    readonly apps: Map<string, App>;
  }
}

/** A command as its app receives it. */
export interface AppCommand extends SlashCommandInvocation {
  readonly chatId: string;
  /** The user in whose name the app posts. */
  readonly botUserId: string;
}

export interface AppAnswer {
  /** Shown only to the person who gave the command. */
  readonly text: string;
  readonly isError?: boolean;
  /** A message that the app posts into the chat. */
  readonly message?: readonly MessageBlock[];
}

/** Calls an app. It may be slow, fail, or never answer. */
export type App = (command: AppCommand) => Promise<AppAnswer>;

const LONGEST_WAIT_MS = 3000;

/** Returns the app's answer. Throws a 502 error if the app fails or takes too long. */
export async function ask(app: App | undefined, command: AppCommand): Promise<AppAnswer> {
  const { promise: silence, reject } = Promise.withResolvers<never>();
  const timer = setTimeout(() => reject(new Error('The app stays silent.')), LONGEST_WAIT_MS);
  try {
    return await Promise.race([silence, app ? app(command) : Promise.reject(new Error('Nobody answers.'))]);
  } catch {
    throw new HttpError(502, 'The app did not answer.');
  } finally {
    clearTimeout(timer);
  }
}
