import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';

import { HalvioDataState } from '../../state/halvio-data-state';

export interface RenameThreadData {
  readonly name: string;
  readonly threadId: string;
}

function nameError(name: string): string {
  if (!name.trim()) {
    return 'Name is required.';
  }
  if (name.length < 2) {
    return 'Name must be longer than 2 characters.';
  }
  return name.length > 36 ? 'Name must be shorter than 36 characters.' : '';
}

/** Gives a thread another name; it stays open until the service has taken it. */
@Component({
  selector: 'halvio-rename-thread',
  imports: [DialogComponent, InputFieldDirective],
  template: `
    <vyn-dialog
      mainTitle="Rename Thread"
      primaryButtonName="OK"
      secondaryButtonName="Cancel"
      [customButtonHandlers]="true"
      [primaryButtonDisabled]="error() !== '' || isSaving()"
      (secondaryButtonClicked)="dialog.close()"
      (primaryButtonClicked)="save()"
    >
      <form (submit)="$event.preventDefault(); save()">
        <input
          type="text"
          label="Thread name"
          placeholder="Thread Name"
          autocomplete="off"
          [value]="name()"
          (input)="name.set($any($event.target).value)"
        />
        <p class="input-error" role="alert">{{ name() === data.name ? '' : error() }}</p>
      </form>
    </vyn-dialog>
  `,
})
export class RenameThreadComponent {
  private readonly chats = inject(HalvioDataState);
  protected readonly dialog = inject<MatDialogRef<unknown>>(MatDialogRef);
  protected readonly data = inject<RenameThreadData>(MAT_DIALOG_DATA);
  protected readonly name = signal(this.data.name);
  protected readonly error = computed(() => nameError(this.name()));
  protected readonly isSaving = signal(false);

  protected async save(): Promise<void> {
    if (this.error() || this.isSaving()) {
      return;
    }
    this.isSaving.set(true);
    try {
      await this.chats.updateChannel({ id: this.data.threadId, name: this.name() });
      this.dialog.close();
    } catch {
      this.isSaving.set(false);
    }
  }
}
