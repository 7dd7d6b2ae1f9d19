import type { HttpContext } from '@angular/common/http';
import { inject } from '@angular/core';

import { Feedback } from '@client/core/feedback/feedback';
import { isTransientFailure } from '@client/core/http/http-errors';
import { withRetry } from '@client/core/http/retry-context';
import { Senders } from '@client/core/http/senders';
import { InternalChat } from '@common/protocol/chat-records';

import { ChatStore } from './chat-store';
import { askBriefly } from './messages/posting/ask-briefly';

export interface Command<Result = unknown> {
  readonly request: () => Promise<Result>;
  /** The text of the toast about a failure; missing where something else reports it. */
  readonly error: string | undefined;
  readonly success?: string | ((result: Result) => string);
  /** Changes the store after the request has succeeded. */
  readonly apply?: (result: Result) => void;
}

/** Something new that the person makes. */
export interface Creation<Entity> {
  readonly post: () => Promise<string | undefined>;
  /** What the store holds of the kind. */
  readonly known: readonly Entity[];
  readonly readAll: (context: HttpContext) => Promise<readonly Entity[]>;
  /** Whether a record that wasn't known before is the new one. */
  readonly isMeant: (record: Entity) => boolean;
}

/**
 * Sends what people do. The store changes only once the service has accepted it; a failure is shown in a
 * toast and thrown.
 */
export class Commands {
  private readonly feedback = inject(Feedback);
  private readonly senders = inject(Senders);

  constructor(private readonly store: ChatStore) {}

  async run<Result>({ request, error, success, apply }: Command<Result>): Promise<Result> {
    const belongs = this.store.generation.ofCommand();
    const sender = this.senders.current();
    // If somebody else is signed in by then, they get no toast and no change from this command.
    const isTheirs = () => this.senders.isSignedIn(sender);
    let result: Result;
    try {
      result = await request();
    } catch (failure) {
      if (error && isTheirs()) {
        this.feedback.showError(error, failure);
      }
      throw failure;
    }
    if (belongs()) {
      apply?.(result);
    }
    if (success && isTheirs()) {
      this.feedback.showSuccess(typeof success === 'string' ? success : success(result));
    }
    return result;
  }

  /**
   * Resolves to the id of the new record, also when the answer was lost: whoever tried again would have it twice.
   */
  async create<Entity extends { readonly id: string }>({
    post,
    known,
    readAll,
    isMeant,
  }: Creation<Entity>): Promise<string | undefined> {
    const asSender = this.senders.fixed();
    const before = new Set(known.map(({ id }) => id));
    try {
      return await asSender(post);
    } catch (error) {
      const all = isTransientFailure(error)
        ? await askBriefly(() => asSender(() => readAll(withRetry(false)))).catch(() => [])
        : [];
      const made = all.find((record) => !before.has(record.id) && isMeant(record));
      if (made) {
        return made.id;
      }
      throw error;
    }
  }

  /** Runs a command on a chat; nothing is sent if the store doesn't hold it. */
  async runOnChat<Result>(
    chatId: string,
    {
      request,
      ...command
    }: Omit<Command<Result>, 'request'> & { request: (chat: InternalChat) => Promise<Result> },
  ): Promise<void> {
    const chat = this.store.chat(chatId);
    if (chat) {
      await this.run({ ...command, request: () => request(chat) });
    }
  }
}
