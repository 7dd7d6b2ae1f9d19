import { InternalChat } from '@client/core/records/chat-records';
import { Command } from '@client/ui-kit/commands/command';

declare module '@client/core/features/features' {
  interface Feature {
    /** The first one is what the name above a conversation opens. */
    readonly conversationCommands?: readonly Command<InternalChat>[];
    /** In the menu of a thread, between its name and the way to its message. */
    readonly threadCommands?: readonly Command<InternalChat>[];
  }
}
