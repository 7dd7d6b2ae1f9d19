import { CommandEntry } from '@client/ui-kit/commands/command-entry';
import { InternalChat } from '@common/protocol/chat-records';

declare module '@client/core/features/features' {
  interface Feature {
    /** What can be done with a conversation. A click on its name above it runs the first command. */
    readonly conversationCommands?: readonly CommandEntry<InternalChat>[];
    /** Entries in the menu of a thread, after "Rename Thread". */
    readonly threadCommands?: readonly CommandEntry<InternalChat>[];
  }
}
