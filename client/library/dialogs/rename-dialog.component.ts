import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { SelectOnShowDirective } from '@client/ui-kit/field/select-on-show.directive';
import { NotificationService } from '@client/ui-kit/toast/notification.service';
import { LIBRARY_NAME_MAX_LENGTH, splitFileExtension } from '@common/library/library-rules';

import { libraryErrorText, readLibraryError } from '../api/library-errors';
import { libraryNameErrorText, refusedNameText, validateLibraryName } from '../names/library-names';
import { renameLinkedCopyNote } from '../state/linked-copy-phrases';
import { OrgLibraryFacade } from '../state/org-library.facade';
import { LibraryItemDialogData, idOf, nameOf, parentIdOf } from './item-dialog-data';

/** The reasons that concern the name, so that they show at the field. */
const NAME_PROBLEMS: readonly (string | undefined)[] = ['NameConflict', 'InvalidName', 'ExtensionChanged'];

/** Gives a folder or file of the library another name. The extension of a file stays. */
@Component({
  selector: 'halvio-library-rename-dialog',
  imports: [DialogComponent, InputFieldDirective, SelectOnShowDirective],
  template: `
    <vyn-dialog
      primaryButtonName="Save"
      [mainTitle]="item.kind === 'File' ? 'Rename file' : 'Rename folder'"
      [customButtonHandlers]="true"
      [primaryButtonDisabled]="!canSave()"
      [primaryButtonLoading]="isSaving()"
      (primaryButtonClicked)="save()"
      (secondaryButtonClicked)="dialog.close(false)"
    >
      <form autocomplete="off" (submit)="$event.preventDefault(); save()">
        <label for="library-item-name">Name</label>
        <div class="field">
          <input
            #field
            id="library-item-name"
            type="text"
            vynSelectOnShow
            aria-describedby="library-name-error library-name-note"
            [class.error]="!!problem()"
            [attr.aria-invalid]="!!problem()"
            [attr.maxlength]="longest"
            [value]="base()"
            (input)="change(field.value)"
          />
          @if (extension) {
            <span class="extension">{{ extension }}</span>
          }
        </div>
        <div id="library-name-error" aria-live="polite">
          @if (problem(); as text) {
            <p class="input-error">{{ text }}</p>
          }
        </div>
        <p id="library-name-note" class="note">{{ note() }}</p>
      </form>
    </vyn-dialog>
  `,
  styles: `
    .field {
      display: flex;
      gap: 8px;
      align-items: center;
      margin-top: 4px;
    }

    .extension {
      flex: none;
      max-width: 40%;
      overflow: hidden;
      color: var(--color-text-secondary);
      text-overflow: ellipsis;
    }

    .note {
      margin: 12px 0 0;
      color: var(--color-text-secondary);
      font: var(--type-second-line);
      overflow-wrap: anywhere;

      &:empty {
        display: none;
      }
    }
  `,
})
export class RenameDialogComponent {
  protected readonly item = inject<LibraryItemDialogData>(MAT_DIALOG_DATA).item;
  protected readonly dialog = inject<MatDialogRef<unknown, boolean>>(MatDialogRef);
  private readonly library = inject(OrgLibraryFacade);
  private readonly toasts = inject(NotificationService);
  protected readonly longest = LIBRARY_NAME_MAX_LENGTH;

  private readonly oldName = nameOf(this.item);
  private readonly parts =
    this.item.kind === 'File' ? splitFileExtension(this.oldName) : { base: this.oldName, extension: '' };
  protected readonly extension = this.parts.extension;
  protected readonly base = signal(this.parts.base);
  private readonly name = computed(() => this.base().trim() + this.extension);
  private readonly isChanged = computed(() => this.name() !== this.oldName);

  private readonly ownProblem = computed(() => {
    if (!this.isChanged()) {
      return undefined;
    }
    const isListed = parentIdOf(this.item) === this.library.currentFolderId();
    const typed = this.base().trim() && this.name();
    const problem = validateLibraryName(
      typed,
      isListed ? this.library.currentView() : undefined,
      idOf(this.item),
    );
    return problem && libraryNameErrorText(problem, this.name());
  });
  private readonly refusal = signal<string | undefined>(undefined);
  protected readonly problem = computed(() => this.refusal() ?? this.ownProblem());
  protected readonly isSaving = signal(false);
  protected readonly canSave = computed(() => this.isChanged() && !this.ownProblem() && !this.isSaving());
  protected readonly note = signal('');

  constructor() {
    void this.tellOfLinkedCopies();
  }

  protected change(base: string): void {
    this.base.set(base);
    this.refusal.set(undefined);
  }

  protected async save(): Promise<void> {
    if (!this.canSave()) {
      return;
    }
    const name = this.name();
    this.isSaving.set(true);
    try {
      await this.library.rename(this.item, name);
      this.dialog.close(true);
    } catch (error) {
      if (NAME_PROBLEMS.includes(readLibraryError(error).code)) {
        this.refusal.set(refusedNameText(error, name));
      } else {
        this.toasts.showError(libraryErrorText(error));
      }
    } finally {
      this.isSaving.set(false);
    }
  }

  private async tellOfLinkedCopies(): Promise<void> {
    const id = idOf(this.item);
    const phrase = await (this.item.kind === 'File'
      ? this.library.fileLinkedCopiesPhrase(id)
      : this.library.folderLinkedCopiesPhrase(id));
    if (phrase) {
      this.note.set(renameLinkedCopyNote(phrase));
    }
  }
}
