import { ChatFile } from './chat-records';
import { LibraryFileEntry } from './library-records';

/** A file of a conversation with the message that carries it. */
export interface ChannelFileItem {
  /** Null for a linked copy of a library file. */
  readonly chatFile: ChatFile | null;
  readonly libraryFileId?: string | null;
  /** What was known of the library file when the list was made. */
  readonly libraryFile?: LibraryFileEntry | null;
  readonly messageId: string;
  /** The thread that the message is in, and the message under which it hangs. */
  readonly threadId?: string | null;
  readonly threadParentMessageId?: string | null;
  readonly sentByUserId: string;
  readonly sentDateTime: string;
  readonly isMessagePinned: boolean;
}

export interface ChannelFilesPage {
  readonly items: readonly ChannelFileItem[];
  readonly hasMore: boolean;
  readonly nextCursor?: string | null;
}
