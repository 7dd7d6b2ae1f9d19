import { ChatStore } from '../chat-store';
import { ChatSocketHandlers } from '../socket/chat-socket';

interface TypingEvent {
  readonly userId: string;
  readonly internalChatId: string;
}

/** Who is writing in which chat. */
export class Typing {
  constructor(private readonly store: ChatStore) {}

  readonly socketHandlers: ChatSocketHandlers = {
    UserTypingPostedToInternalChat: ({ userId, internalChatId }) => {
      if (this.store.chat(internalChatId)) {
        this.store.patchChannel(internalChatId, ({ usersTyping }) => ({
          usersTyping: usersTyping.includes(userId) ? usersTyping : [...usersTyping, userId],
        }));
      }
    },
  };

  /** Nothing has come from them for a while. */
  stopped({ userId, internalChatId }: TypingEvent): void {
    this.store.patchChannel(internalChatId, ({ usersTyping }) => ({
      usersTyping: usersTyping.includes(userId) ? usersTyping.filter((id) => id !== userId) : usersTyping,
    }));
  }
}
