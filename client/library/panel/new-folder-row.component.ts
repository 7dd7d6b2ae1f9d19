import { Component, DestroyRef, ElementRef, inject, output, signal, viewChild } from '@angular/core';

import { EventUtils } from '@client/core/utils/event-utils';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { SelectOnShowDirective } from '@client/ui-kit/field/select-on-show.directive';
import { Folder_Fill, IconComponent } from '@client/ui-kit/icons';
import { NotificationService } from '@client/ui-kit/toast/notification.service';
import { LIBRARY_NAME_MAX_LENGTH } from '@common/library/library-rules';

import { libraryNameErrorText, refusedNameText, validateLibraryName } from '../names/library-names';
import { OrgLibraryFacade } from '../state/org-library.facade';

/** Takes the name of a new folder, in the place where the folder will be. */
@Component({
  selector: 'halvio-new-folder-row',
  imports: [IconComponent, InputFieldDirective, SelectOnShowDirective],
  template: `
    <vyn-icon aria-hidden="true" [icon]="icons.Folder_Fill" />
    <div>
      <input
        #field
        type="text"
        vynSelectOnShow
        autocomplete="off"
        aria-label="New folder name"
        aria-describedby="new-folder-hint"
        value="Untitled folder"
        [attr.maxlength]="longest"
        [attr.aria-invalid]="!!error()"
        [class.error]="!!error()"
        [readOnly]="isSaving()"
        (input)="error.set(undefined)"
        (keydown)="onKey($event)"
        (blur)="leave()"
      />
      @if (error(); as text) {
        <p id="new-folder-hint" class="error-text" role="alert">{{ text }}</p>
      } @else {
        <p id="new-folder-hint">Enter to create · Esc to cancel</p>
      }
    </div>
  `,
  styles: `
    :host {
      --vyn-icon-size: 24px;

      display: flex;
      gap: 12px;
      padding: 4px 16px 8px;
    }

    vyn-icon {
      flex: none;
      margin-top: 4px;
      color: var(--color-icon-secondary);
    }

    div {
      flex: 1;
      min-width: 0;
    }

    p {
      margin: 4px 0 0;
      color: var(--color-text-secondary);
      font: var(--type-second-line);
      overflow-wrap: anywhere;
    }

    .error-text {
      color: var(--color-text-error);
    }
  `,
})
export class NewFolderRowComponent {
  readonly closed = output();

  private readonly library = inject(OrgLibraryFacade);
  private readonly toasts = inject(NotificationService);
  protected readonly icons = { Folder_Fill };
  protected readonly longest = LIBRARY_NAME_MAX_LENGTH;

  protected readonly error = signal<string | undefined>(undefined);
  protected readonly isSaving = signal(false);
  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');
  private readonly opener = document.activeElement as HTMLElement | null;
  private readonly parentId = this.library.currentFolderId();
  /** A field that goes away loses the focus first, which would create the folder. */
  private isClosed = false;

  constructor() {
    inject(DestroyRef).onDestroy(() => (this.isClosed = true));
  }

  protected onKey(event: KeyboardEvent): void {
    if (EventUtils.isComposing(event)) {
      return;
    }
    if (event.key === 'Enter') {
      event.preventDefault();
      void this.submit();
    } else if (event.key === 'Escape') {
      EventUtils.preventBubble(event);
      this.close();
    }
  }

  protected leave(): void {
    const field = this.field().nativeElement;
    // The field keeps the focus while the person only looks at another window, maybe for the name.
    if (this.isClosed || this.isSaving() || field === document.activeElement) {
      return;
    }
    if (field.value.trim()) {
      void this.submit();
    } else {
      this.close();
    }
  }

  private async submit(): Promise<void> {
    const name = this.field().nativeElement.value.trim();
    if (this.isSaving()) {
      return;
    }
    const problem = validateLibraryName(name, this.library.currentView());
    if (problem) {
      this.error.set(libraryNameErrorText(problem, name));
      return;
    }
    this.isSaving.set(true);
    try {
      await this.library.createFolder(name, this.parentId);
      this.close();
    } catch (error) {
      this.fail(refusedNameText(error, name));
    } finally {
      this.isSaving.set(false);
    }
  }

  private fail(text: string): void {
    if (this.isClosed) {
      this.toasts.showError(text);
    } else {
      this.error.set(text);
    }
  }

  private close(): void {
    if (!this.isClosed) {
      this.isClosed = true;
      // Not when the row goes with its folder: the person is about to write, and a blank would open another one.
      if (document.activeElement === this.field().nativeElement) {
        this.opener?.focus();
      }
      this.closed.emit();
    }
  }
}
