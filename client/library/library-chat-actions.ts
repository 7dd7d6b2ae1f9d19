/*
 * Carries out what chats ask of the library: sharing a file, opening a folder in the panel and
 * saving a file. The code behind opening and saving is imported when it is called for, and its
 * services then come from the injector kept here, since inject no longer works after an await.
 */
import { Injector, Service, inject } from '@angular/core';

import { importAgain } from '@client/core/utils/async/import-again';
import {
  FileToSave,
  LibraryActions,
  LibraryFileToShare,
} from '@client/files/library-store/linked-copy-actions';
import { UsersFacade } from '@client/orgs/users/users.facade';

import { LibraryShare } from './sharing/library-share';
import { LibraryManagerAccess } from './state/library-manager-access';
import { OrgLibraryPanelFacade } from './state/org-library-panel.facade';

/** What people do with the library from files in chats. */
@Service()
export class LibraryChatActions implements LibraryActions {
  private readonly injector = inject(Injector);
  private readonly panel = inject(OrgLibraryPanelFacade);
  private readonly sharing = inject(LibraryShare);
  private readonly userNames = inject(UsersFacade).userNameMap;

  readonly canSaveToLibrary = inject(LibraryManagerAccess).canManage;
  readonly share = (file: LibraryFileToShare): void => this.sharing.open(file);

  /**
   * Shows the panel first, so that it doesn't wait for the import. A null id stands for the root.
   */
  readonly openInLibrary = async (folderId: string | null): Promise<void> => {
    this.panel.show();
    const { OrgLibraryFacade } = await importAgain(() => import('./state/org-library.facade'));
    await this.injector.get(OrgLibraryFacade).openFolder(folderId);
  };

  /**
   * Takes senderUserId out of what is passed on and uses it just to look up a name when the file
   * brings none.
   */
  readonly saveToLibrary = async ({ senderUserId, ...file }: FileToSave): Promise<void> => {
    const senderName = file.senderName ?? this.userNames().get(senderUserId) ?? 'Unknown user';
    const { OrgLibraryActions } = await importAgain(() => import('./state/org-library-actions'));
    this.injector.get(OrgLibraryActions).openSaveToLibrary({ ...file, senderName });
  };
}
