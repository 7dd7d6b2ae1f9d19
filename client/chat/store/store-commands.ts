import { Command, Commands } from '@client/core/facade/commands';
import { Creation, createOnce } from '@client/core/facade/create-once';
import { isTransientFailure } from '@client/core/http/http-errors';
import { AsSender, Sender } from '@client/core/http/senders';
import { InternalChat } from '@common/protocol/chat-records';

import { ChatStore } from './chat-store';

/** The commands of the chat's store. */
export class StoreCommands extends Commands {
  /** Who has created something without an answer, and what was there before. */
  private unanswered: { readonly sender: Sender; readonly known: readonly { id: string }[] } | undefined;

  constructor(private readonly store: ChatStore) {
    super(store.generation);
  }

  /** Creates a record only once, also for whoever tries again after an outage. */
  async create<Entity extends { readonly id: string }, Id>(
    asSender: AsSender,
    creation: Creation<Entity, Id>,
  ): Promise<Id | string> {
    const sender = asSender(() => this.senders.current());
    const earlier = this.unanswered && this.senders.isSignedIn(this.unanswered.sender) && this.unanswered;
    const { known } = earlier || creation;
    try {
      const id = await createOnce(asSender, { ...creation, known, isTriedAgain: Boolean(earlier) });
      this.unanswered = undefined;
      return id;
    } catch (error) {
      this.unanswered = isTransientFailure(error) ? { sender, known } : undefined;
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
