import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { MatTooltip } from '@angular/material/tooltip';

import { FileUtils } from '@client/core/files/file-utils';
import { FileToSave } from '@client/files/library-store/linked-copy-actions';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogData } from '@client/ui-kit/dialog/dialog-data';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { FolderAdd_Outline, IconComponent, Warning_Outline } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { NotificationService } from '@client/ui-kit/toast/notification.service';
import { LIBRARY_MAX_DEPTH } from '@common/library/library-rules';
import { LibraryConflictPolicy } from '@common/protocol/library-records';

import { LibraryErrorBody, libraryErrorText, readLibraryError } from '../api/library-errors';
import { FolderChoice } from '../folder-choice/folder-choice';
import { FolderTreeComponent } from '../folder-choice/folder-tree.component';
import { OrgLibraryFacade } from '../state/org-library.facade';
import { LibraryConflictChoice } from '../uploads/upload-row';
import { nearestRestrictedFolder } from '../tree/folder-tree';
import { NewFolderFormComponent } from './new-folder-form.component';
import { LibraryConflictDialogData, UploadConflictDialogComponent } from './upload-conflict-dialog.component';

export interface LibrarySaveDialogData extends DialogData, Omit<FileToSave, 'senderUserId'> {
  readonly senderName: string;
}

/** Moves a file from a message into the library. Closes with the path of the folder that it is in then. */
@Component({
  selector: 'halvio-library-save-dialog',
  imports: [
    ButtonComponent,
    DialogComponent,
    FolderTreeComponent,
    IconComponent,
    MatTooltip,
    NewFolderFormComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './save-dialog.component.html',
  styleUrl: './save-dialog.component.scss',
})
export class SaveDialogComponent {
  protected readonly data = inject<LibrarySaveDialogData>(MAT_DIALOG_DATA);
  protected readonly dialog = inject<MatDialogRef<unknown, string>>(MatDialogRef);
  private readonly library = inject(OrgLibraryFacade);
  private readonly dialogs = inject(DialogService);
  private readonly toasts = inject(NotificationService);
  protected readonly icons = { FolderAdd_Outline, Warning_Outline };

  protected readonly origin = `Shared by ${this.data.senderName} · ${FileUtils.formatFileSize(this.data.fileSize)}`;
  // No folder has the empty id, so every folder can be chosen.
  protected readonly choice = new FolderChoice({ kind: 'File', id: '' }, 0);
  protected readonly isCreatingFolder = signal(false);
  protected readonly isSaving = signal(false);
  protected readonly error = signal<string | undefined>(undefined);

  protected readonly restrictedBy = computed(() =>
    nearestRestrictedFolder(this.choice.selected()?.id ?? null, this.choice.folders() ?? []),
  );
  protected readonly noNewFolder = computed(() =>
    (this.choice.selected()?.depth ?? 0) >= LIBRARY_MAX_DEPTH
      ? 'Folders can only be 3 levels deep'
      : undefined,
  );
  protected readonly canSave = computed(
    () => Boolean(this.choice.selected()) && !this.isSaving() && !this.isCreatingFolder(),
  );

  protected startNewFolder(): void {
    if (!this.noNewFolder()) {
      this.isCreatingFolder.set(true);
    }
  }

  protected onFolderCreated(folderId: string | undefined): void {
    this.isCreatingFolder.set(false);
    void this.choice.load(folderId);
  }

  protected async save(onConflict: LibraryConflictPolicy = 'Fail'): Promise<void> {
    const target = this.choice.selected();
    if (!target || !this.canSave()) {
      return;
    }
    const { chatId, messageId, chatFileId, fileName } = this.data;
    const label = this.choice.label();
    this.isSaving.set(true);
    this.error.set(undefined);
    try {
      await this.library.saveAttachment({ chatId, messageId, chatFileId, folderId: target.id, onConflict });
      this.toasts.showSuccess(`Saved ${fileName} to ${label}`);
      this.dialog.close(label);
      return;
    } catch (error) {
      const { status, code, body } = readLibraryError(error);
      if (onConflict !== 'Fail' || status !== 409 || code !== 'NameConflict') {
        this.error.set(libraryErrorText(error));
        return;
      }
      this.isSaving.set(false);
      await this.resolve(body);
    } finally {
      this.isSaving.set(false);
    }
  }

  private async resolve(refusal: Partial<LibraryErrorBody> = {}): Promise<void> {
    const { fileName } = this.data;
    const { suggestedName = fileName, linkedCopyCount, isFolder } = refusal;
    const conflict = { localId: '', fileName, suggestedName, linkedCopyCount, isFolder };
    const data: LibraryConflictDialogData = { conflict, position: 1, total: () => 1 };
    let choice: LibraryConflictChoice | undefined;
    await this.dialogs.open<UploadConflictDialogComponent, LibraryConflictChoice>(
      UploadConflictDialogComponent,
      { width: '440px', data },
      (result) => (choice = result),
    );
    if (choice && choice !== 'Skip') {
      await this.save(choice);
    }
  }
}
