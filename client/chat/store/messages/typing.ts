import { ServerEventHandlers } from '@client/core/socket/server-events';

import { ChatStore } from '../chat-store';

/** Who is writing in which chat. */
export class Typing {
  constructor(private readonly store: ChatStore) {}

  readonly socketHandlers: ServerEventHandlers = {
    UserTypingPostedToInternalChat: ({ userId, internalChatId }) => {
      if (this.store.chat(internalChatId)) {
        this.store.patchChannelState(internalChatId, ({ usersTyping }) => ({
          usersTyping: usersTyping.includes(userId) ? usersTyping : [...usersTyping, userId],
        }));
      }
    },
  };

  /**
   * Removes somebody from those who are writing: their message is there, or nothing has come from them for a
   * while.
   */
  stopped(userId: string | undefined, chatId: string): void {
    if (userId && this.store.channelState(chatId)().usersTyping.includes(userId)) {
      this.store.patchChannelState(chatId, ({ usersTyping }) => ({
        usersTyping: usersTyping.filter((id) => id !== userId),
      }));
    }
  }
}
