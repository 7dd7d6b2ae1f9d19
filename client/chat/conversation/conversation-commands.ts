import { Command } from '@client/ui-kit/commands/command';
import { InternalChat } from '@common/protocol/chat-records';

declare module '@client/core/features/features' {
  interface Feature {
    /** The name above a conversation runs the first of them. */
    readonly conversationCommands?: readonly Command<InternalChat>[];
    /** Entries in the menu of a thread, after "Rename Thread". */
    readonly threadCommands?: readonly Command<InternalChat>[];
  }
}
