import { Command, Commands } from '@client/core/facade/commands';
import { InternalChat } from '@common/protocol/chat-records';

import { ChatStore } from './chat-store';

/** The commands of the chat's store. */
export class StoreCommands extends Commands {
  constructor(private readonly store: ChatStore) {
    super(store.generation);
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
