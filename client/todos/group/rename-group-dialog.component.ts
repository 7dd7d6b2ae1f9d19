import { Component, inject, signal } from '@angular/core';
import { FormField, form, validate } from '@angular/forms/signals';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { TodoGroup } from '@common/protocol/todo-records';

import { TodosFacade } from '../state/todos.facade';

const LONGEST = 50;

/** Gives a group of to-dos another name. */
@Component({
  selector: 'halvio-rename-group-dialog',
  imports: [DialogComponent, FocusOnShowDirective, FormField, InputFieldDirective],
  template: `
    <vyn-dialog
      mainTitle="Edit name"
      primaryButtonName="Save"
      [customButtonHandlers]="true"
      [primaryButtonDisabled]="!values().valid()"
      (primaryButtonClicked)="handleSave()"
      (secondaryButtonClicked)="dialog.close()"
    >
      <form autocomplete="off" (submit)="$event.preventDefault(); handleSave()">
        <input
          type="text"
          label="Group name"
          placeholder="Group name"
          vynFocusOnShow
          [customErrorMessages]="errors"
          [formField]="values.name"
        />
      </form>
    </vyn-dialog>
  `,
})
export class RenameGroupDialogComponent {
  private readonly group = inject<{ readonly group: TodoGroup }>(MAT_DIALOG_DATA).group;
  private readonly todos = inject(TodosFacade);
  protected readonly dialog = inject<MatDialogRef<unknown>>(MatDialogRef);

  protected readonly errors = {
    requireNonWs: 'Name is required.',
    maxlength: `Name must be shorter than ${LONGEST} characters.`,
  };
  protected readonly values = form(signal({ name: this.group.text }), (path) =>
    validate(path.name, ({ value }) => {
      const kind = value().length > LONGEST ? 'maxlength' : value().trim() ? undefined : 'requireNonWs';
      return kind && { kind };
    }),
  );

  protected handleSave(): void {
    if (this.values().valid()) {
      // The same name changes nothing. A toast tells of a failure.
      void this.todos.renameGroup(this.group.id, this.values().value().name.trim());
      this.dialog.close();
    }
  }
}
