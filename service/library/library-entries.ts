import type { ChatMessage } from '@common/protocol/chat-records';
import type { LibraryFileEntry } from '@common/protocol/library-records';

import { Call } from '../core/endpoints';
import { libraryFileById } from './library';
import { LibrarySight } from './library-sight';

/** What a reader may know of a library file that a message links to; nothing if its folder is closed to them. */
export function entryFor(
  { context, caller }: Pick<Call, 'context' | 'caller'>,
  libraryFileId: string,
  sight = new LibrarySight(context, caller),
): LibraryFileEntry | null {
  const file = sight.findFile(libraryFileId);
  if (file) {
    return { ...file.facts, libraryFileId, status: 'Available', path: sight.pathOf(file.folderId) };
  }
  return libraryFileById(context.db, libraryFileId) ? null : { libraryFileId, status: 'Deleted' };
}

/** Adds to messages what this one reader may know of the library files in them. */
export function withLibraryFiles(
  call: Pick<Call, 'context' | 'caller'>,
  messages: readonly ChatMessage[],
): ChatMessage[] {
  let sight: LibrarySight | undefined;
  return messages.map((message) => {
    if (!message.attachments?.some(({ libraryFileId }) => libraryFileId)) {
      return message;
    }
    sight ??= new LibrarySight(call.context, call.caller);
    const attachments = message.attachments.map((attachment) => {
      const libraryFile = attachment.libraryFileId && entryFor(call, attachment.libraryFileId, sight);
      return libraryFile ? { ...attachment, libraryFile } : attachment;
    });
    return { ...message, attachments };
  });
}
