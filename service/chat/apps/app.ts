import type { MessageBlock } from '@client/core/records/chat-records';
import type { SlashCommandInvocation } from '@client/core/records/org-records';

import { HttpError } from '../../core/http-error';

declare module '../../core/context' {
  interface ServiceContext {
    /** The apps that answer commands, by the catalog entry they are enabled from. */
    readonly apps: Map<string, App>;
  }
}

/** A command as its app gets it. */
export interface AppCommand extends SlashCommandInvocation {
  readonly chatId: string;
  /** The user as whom the app writes. */
  readonly botUserId: string;
}

export interface AppAnswer {
  /** For the eyes of whoever gave the command. */
  readonly text: string;
  readonly isError?: boolean;
  /** What the app writes into the chat, for everybody. */
  readonly message?: readonly MessageBlock[];
}

/** How the service calls an app, which may take its time, fail, or never answer. */
export type App = (command: AppCommand) => Promise<AppAnswer>;

const LONGEST_WAIT_MS = 3000;

/** The app's answer; 502 when there is none. */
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
