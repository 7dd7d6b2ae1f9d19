import { ChatMessage, MessageAttachment } from '@common/protocol/chat-records';
import { LibraryFileEntry } from '@common/protocol/library-records';

import { fileFieldsOf } from './library-entries';

type Entries = ReadonlyMap<string, LibraryFileEntry>;

/** Fills an attachment that links to a library file with the fields of that file. Others stay as they are. */
export function applyLibraryEntryToAttachment(
  attachment: MessageAttachment,
  entries: Entries,
): MessageAttachment {
  const { libraryFileId } = attachment;
  return libraryFileId ? { ...attachment, ...fileFieldsOf(entries.get(libraryFileId)) } : attachment;
}

/** Returns the same list if none of its attachments links to the library. */
export const resolveLinkedAttachments = (
  attachments: readonly MessageAttachment[],
  entries: Entries,
): readonly MessageAttachment[] =>
  attachments.some(({ libraryFileId }) => libraryFileId)
    ? attachments.map((attachment) => applyLibraryEntryToAttachment(attachment, entries))
    : attachments;

/** The library files that these messages link to, so that a view ignores changes of all others. */
export function linkedEntriesOf(messages: readonly ChatMessage[], entries: Entries): Entries {
  const linked = messages
    .flatMap(({ attachments = [] }) => attachments)
    .flatMap(({ libraryFileId }) => entries.get(libraryFileId ?? '') ?? []);
  return new Map(linked.map((entry) => [entry.libraryFileId, entry]));
}

/** Whether both maps hold the same entries. For the `equal` option of computed signals. */
export const sameEntryMap = (a: Entries, b: Entries): boolean =>
  a.size === b.size && [...a].every(([id, entry]) => b.get(id) === entry);
