import type { LibraryFileEntry } from '@client/core/records/library-records';

import { LibrarySight } from './library-sight';

/** What a reader may know of a library file that a message links to. */
export function entryFor(sight: LibrarySight, libraryFileId: string): LibraryFileEntry | null {
  const file = sight.findFile(libraryFileId);
  return file
    ? { ...file.facts, libraryFileId, status: 'Available', path: sight.pathOf(file.folderId) }
    : null;
}
