/*
 * Turns what a person does with a library item into a preview, a download, a dialog or a write,
 * and reports the outcome. Methods that only open a dialog drop its answer, while `move` and
 * `resolveNextConflict` wait for theirs and act on it. A dragged item and a confirmed delete send
 * their write from here, both through `change`, which pairs the request with its success text and
 * its error texts. Delete first gathers its wording from the file store and the service, so the
 * question appears only after those reads have ended.
 */
import { Service, inject, untracked } from '@angular/core';

import { Commands } from '@client/core/facade/commands';
import { LoggerService } from '@client/core/logging/logger.service';
import { importAgain } from '@client/core/utils/async/import-again';
import { StringUtils } from '@client/core/utils/string-utils';
import { HalvioFilesFacade } from '@client/files/halvio-files.facade';
import {
  libraryEntryToChatFile,
  libraryPathLabel,
  toLibraryFileEntry,
} from '@client/files/library-store/library-entries';
import { LibraryFileStore } from '@client/files/library-store/library-file-store';
import { FilePreviewer } from '@client/files/preview/file-previewer';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { LoadedDialogs } from '@client/ui-kit/dialog/loaded-dialogs';
import { NotificationService } from '@client/ui-kit/toast/notification.service';
import { LibraryFile, LibraryFolder, LibraryItem } from '@common/protocol/library-records';

import { libraryErrorText } from '../api/library-errors';
import type { LibrarySaveDialogData } from '../dialogs/save-dialog.component';
import { OrgLibraryUploadsFacade } from '../uploads/org-library-uploads.facade';
import { LibraryConflictChoice } from '../uploads/upload-row';
import { deleteLinkedCopyNote } from './linked-copy-phrases';
import { OrgLibraryFacade } from './org-library.facade';

/**
 * Ends each delete text built here; the note on linked copies, if there is one, comes after it.
 */
const NO_WAY_BACK = "This can't be undone.";

/** What people do with the folders and files in the library's panel. Toasts and dialogs show the outcome. */
@Service()
export class OrgLibraryActions {
  private readonly library = inject(OrgLibraryFacade);
  private readonly uploads = inject(OrgLibraryUploadsFacade);
  private readonly files = inject(HalvioFilesFacade);
  private readonly fileStore = inject(LibraryFileStore);
  private readonly previewer = inject(FilePreviewer);
  private readonly dialogs = inject(DialogService);
  private readonly loadedDialogs = inject(LoadedDialogs);
  private readonly toasts = inject(NotificationService);
  private readonly logger = inject(LoggerService);
  private readonly commands = new Commands();

  openFile(file: LibraryFile): void {
    const chatFile = libraryEntryToChatFile(toLibraryFileEntry(file, []), file.createdByUserId);
    // Asked for in the library and not through a message that has shown it, which the person may have left since.
    this.files.patchFileEntity(file.id, { messageId: undefined });
    // Not awaited, so the preview below opens without waiting for the registration to finish.
    void this.files.registerLibraryFile(chatFile, file.version, { loadInline: false });
    this.previewer.open({ startingFileId: file.id });
  }

  download({ id, fileName }: LibraryFile): Promise<void> {
    return this.files.downloadAttachment({ id, fileName, isLibraryFile: true });
  }

  viewInfo(item: LibraryItem): void {
    // The dynamic import keeps the dialog's module out of the static imports; it is requested when
    // this function runs. The other dialogs here are loaded in the same way.
    void this.loadedDialogs.ask(
      () => importAgain(() => import('../dialogs/info-dialog.component')).then((m) => m.InfoDialogComponent),
      { width: '440px', data: { item, showSecondaryButton: false } },
    );
  }

  rename(item: LibraryItem): void {
    void this.loadedDialogs.ask(
      () =>
        importAgain(() => import('../dialogs/rename-dialog.component')).then((m) => m.RenameDialogComponent),
      { width: '440px', data: { item } },
    );
  }

  async move(item: LibraryItem): Promise<void> {
    const label = await this.loadedDialogs.ask<string>(
      () => importAgain(() => import('../dialogs/move-dialog.component')).then((m) => m.MoveDialogComponent),
      { width: '440px', data: { item } },
    );
    // Without a label, as when the dialog ends with no answer, nothing is reported.
    if (label) {
      this.toasts.showSuccess(`Moved to ${label}`);
    }
  }

  /** Moves an item that was dragged to another folder. */
  async moveTo(item: LibraryItem, targetFolderId: string | null, targetLabel: string): Promise<void> {
    // The label serves the toast alone; where the item goes depends on `targetFolderId`.
    await this.change(() => this.library.move(item, targetFolderId), `Moved to ${targetLabel}`);
  }

  manageAccess(folder: LibraryFolder): void {
    void this.loadedDialogs.ask(
      () =>
        importAgain(() => import('../access/access-dialog.component')).then((m) => m.AccessDialogComponent),
      { width: '480px', data: { folder } },
    );
  }

  openSaveToLibrary(data: LibrarySaveDialogData): void {
    void this.loadedDialogs.ask(
      () => importAgain(() => import('../dialogs/save-dialog.component')).then((m) => m.SaveDialogComponent),
      { width: '480px', data },
    );
  }

  async delete(item: LibraryItem): Promise<void> {
    const isFile = item.kind === 'File';
    const name = isFile ? item.file.fileName : item.folder.name;
    // Both texts are prepared side by side, and the question waits for the slower one. A failed
    // read doesn't stop the deletion: `folderMessage` falls back to a general text, and the phrase
    // methods answer null.
    const [message, phrase] = await Promise.all(
      isFile
        ? [this.fileMessage(item.file), this.library.fileLinkedCopiesPhrase(item.file.id)]
        : [this.folderMessage(item.folder), this.library.folderLinkedCopiesPhrase(item.folder.id)],
    );
    // A null phrase leaves the note out; with "#design" the message goes on with "Linked copies in
    // #design will also be removed." The callback drops the promise of the write, so its outcome
    // shows in the toast and not in this dialog.
    await this.dialogs.confirm(
      {
        title: `Delete "${name}"?`,
        message: phrase ? `${message} ${deleteLinkedCopyNote(phrase)}` : message,
        dangerButton: 'Delete',
      },
      () => void this.change(() => this.library.delete(item), isFile ? 'File deleted' : 'Folder deleted'),
    );
  }

  /** Asks about the oldest upload whose name is taken, and then about the next one. */
  async resolveNextConflict(): Promise<void> {
    // There is no loop here: one call handles one conflict, and the next one needs another call.
    // The signals are read untracked, so an effect that calls this method doesn't come to depend
    // on them.
    const conflict = untracked(this.uploads.currentConflict);
    if (!conflict) {
      return;
    }
    const data = {
      conflict,
      position: untracked(this.uploads.conflictPosition),
      total: this.uploads.conflictBatchSize,
    };
    // A choice is made only after the dialog has gone: it could not open again for the next conflict before that.
    const choice = await this.loadedDialogs.ask<LibraryConflictChoice>(
      () =>
        importAgain(() => import('../dialogs/upload-conflict-dialog.component')).then(
          (m) => m.UploadConflictDialogComponent,
        ),
      { width: '440px', data, isUrgent: true },
    );
    // A dialog closed without a choice counts as "Skip". The id was taken before the wait, so the
    // choice goes to the upload that was shown, even if another conflict has become the current
    // one since.
    this.uploads.resolveConflict(conflict.localId, choice ?? 'Skip');
  }

  /**
   * Takes a function and not a promise, so that nothing is sent before `works` calls it.
   * `libraryErrorText` puts a refusal into words: a 409 with the code "NameConflict" becomes
   * "Something with that name already exists here."
   */
  private async change(send: () => Promise<unknown>, success: string): Promise<void> {
    await this.commands.works({ send, success, explain: libraryErrorText });
  }

  /** Names the folder that the file is in, which a search may have found anywhere. */
  private fileMessage({ id }: LibraryFile): string {
    // A file that the store doesn't hold gives an empty entry, so the label is still built, just
    // without a known place. In `delete` this runs before the file's detail is requested, so it
    // relies on what the store has already.
    const entry = untracked(this.fileStore.fileMap).get(id) ?? {};
    return `This permanently deletes the file from ${libraryPathLabel(entry)}. ${NO_WAY_BACK}`;
  }

  private async folderMessage({ id }: LibraryFolder): Promise<string> {
    try {
      // Subfolders only help to decide whether the folder is empty; the text counts files alone.
      // With 3 files and 1 folder it says "the 3 files inside it", and only 0 and 0 give the text
      // for an empty folder.
      const { totalFileCount: files, totalFolderCount: folders } = await this.library.getFolderDetail(id);
      return files + folders === 0
        ? `This permanently deletes the empty folder. ${NO_WAY_BACK}`
        : `This permanently deletes the folder and the ${StringUtils.count(files, 'file')} inside it. ${NO_WAY_BACK}`;
    } catch (error) {
      // Not thrown again, since the totals are only wording: the person can still confirm, with a
      // text that gives no numbers.
      this.logger.warn('[OrgLibraryActions] Could not load folder totals', error);
      return `This permanently deletes the folder and everything inside it. ${NO_WAY_BACK}`;
    }
  }
}
