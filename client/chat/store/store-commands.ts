import type { HttpContext } from '@angular/common/http';

import { Command, Commands } from '@client/core/facade/commands';
import { isTransientFailure } from '@client/core/http/http-errors';
import { withRetry } from '@client/core/http/retry-context';
import { InternalChat } from '@common/protocol/chat-records';

import { ChatStore } from './chat-store';
import { askBriefly } from './messages/posting/ask-briefly';

/** Something new that the person makes. */
export interface Creation<Entity> {
  readonly post: () => Promise<string | undefined>;
  /** The records of this kind that the store holds. */
  readonly known: readonly Entity[];
  readonly readAll: (context: HttpContext) => Promise<readonly Entity[]>;
  /** Whether a record that wasn't known before is the new one. */
  readonly isMeant: (record: Entity) => boolean;
}

/** The commands of the chat's store. */
export class StoreCommands extends Commands {
  constructor(private readonly store: ChatStore) {
    super(store.generation);
  }

  /**
   * Creates a record and resolves to its id. If the answer is lost, it looks for the new record: whoever tried again
   * would have it twice.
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
      send,
      ...command
    }: Omit<Command<Result>, 'send'> & { readonly send: (chat: InternalChat) => Promise<Result> },
  ): Promise<void> {
    const chat = this.store.chat(chatId);
    if (chat) {
      await this.run({ ...command, send: () => send(chat) });
    }
  }
}
