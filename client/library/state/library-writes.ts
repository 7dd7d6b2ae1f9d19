/*
 * Sends changes to the library service and then brings the screen up to date. The commands differ
 * in their request and in the folders they name as affected, and all run through `write`. That
 * sends the request, repeats an active search and waits for the listings to catch up. If the
 * request fails, neither search nor listings are touched.
 */
import { inject } from '@angular/core';

import { retryWhileBusy } from '@client/core/http/retry-while-busy';
import {
  LibraryFolder,
  LibraryFolderAccess,
  LibraryItem,
  LibrarySaveAttachmentRequest,
} from '@common/protocol/library-records';

import { LibraryApi } from '../api/library-api';
import { FolderListings } from './folder-listings';
import { LibrarySearch } from './library-search';

/**
 * Changes the library. Each command resolves when the current folder shows the change, and rejects with the
 * service's reason, for which `libraryErrorText` has the words. Create it in a field.
 */
export class LibraryWrites {
  private readonly api = inject(LibraryApi);

  constructor(
    private readonly listings: FolderListings,
    private readonly search: LibrarySearch,
  ) {}

  readonly createFolder = (name: string, parentFolderId: string | null): Promise<string | undefined> =>
    this.write(() => this.api.createLibraryFolder({ name: name.trim(), parentFolderId }), [parentFolderId]);

  readonly saveAttachment = (request: LibrarySaveAttachmentRequest): Promise<string | undefined> =>
    this.write(() => this.api.saveAttachmentToLibrary(request), [request.folderId]);

  readonly rename = async (item: LibraryItem, name: string): Promise<void> => {
    if (item.kind === 'Folder') {
      const { id, parentFolderId } = item.folder;
      // The folder's name also stands in the paths of all listings below it, so its subtree is
      // named as well. A file has nothing below it.
      await this.write(() => this.api.updateLibraryFolder(id, { name: name.trim() }), [parentFolderId], [id]);
    } else {
      const { id, folderId } = item.file;
      await this.write(() => this.api.updateLibraryFile(id, { fileName: name.trim() }), [folderId]);
    }
  };

  readonly move = async (item: LibraryItem, targetFolderId: string | null): Promise<void> => {
    if (item.kind === 'Folder') {
      const { id, parentFolderId } = item.folder;
      // Both the old and the new parent change what they list, and the paths below the moved
      // folder change with it.
      await this.write(
        () => this.api.updateLibraryFolder(id, { parentFolderId: targetFolderId }),
        [parentFolderId, targetFolderId],
        [id],
      );
    } else {
      const { id, folderId } = item.file;
      await this.write(
        () => this.api.updateLibraryFile(id, { folderId: targetFolderId }),
        [folderId, targetFolderId],
      );
    }
  };

  readonly delete = async (item: LibraryItem): Promise<void> => {
    if (item.kind === 'Folder') {
      const { id, parentFolderId } = item.folder;
      await this.write(
        async () => {
          await this.api.deleteLibraryFolder(id);
          // Runs only after the service has deleted the folder. If that is refused, the listing
          // stays.
          this.listings.forget(id);
        },
        [parentFolderId],
        [id],
      );
    } else {
      const { id, folderId } = item.file;
      await this.write(() => this.api.deleteLibraryFile(id), [folderId]);
    }
  };

  readonly setFolderAccess = async (
    { id, parentFolderId }: Pick<LibraryFolder, 'id' | 'parentFolderId'>,
    access: LibraryFolderAccess | null,
  ): Promise<void> => {
    // The parent's listing is read again as well, since it shows this folder as an item.
    await this.write(() => this.api.setLibraryFolderAccess(id, access), [parentFolderId], [id]);
  };

  /**
   * The empty default matters: if `follow` got undefined, the changed folders would count as
   * subtrees. Saving a file to the root would then mark the listings of all folders as stale,
   * because null as a subtree covers everything. With [null] and [], just the root's listing is
   * named.
   */
  private async write<Result>(
    request: () => Promise<Result>,
    changedIds: readonly (string | null)[],
    subtreeIds: readonly string[] = [],
  ): Promise<Result> {
    const result = await retryWhileBusy(request);
    // Not waited for, as it merely queues the search. The promise therefore says nothing about the
    // search results.
    this.search.repeat();
    await this.listings.follow(changedIds, subtreeIds);
    return result;
  }
}
