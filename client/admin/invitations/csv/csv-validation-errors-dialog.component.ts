import { Component, computed, inject, signal } from '@angular/core';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';

import { StringUtils } from '@client/core/utils/string-utils';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';

import { CsvFileNameComponent } from './csv-file-name.component';
import { CheckedRow, RowEdit, TeammateImportRow, hasErrors, importedRow, withEdit } from './import-rows';
import { ImportTableComponent } from './import-table.component';

export interface ValidationErrorsData {
  readonly users: readonly CheckedRow[];
  readonly existingEmails: ReadonlySet<string>;
  readonly fileName: string;
}

export type ValidationErrorsResult =
  | { readonly action: 'continue'; readonly users: readonly TeammateImportRow[] }
  | { readonly action: 'reupload' };

/** Lets the admin put the rows of a file right that can't be imported as they are. */
@Component({
  selector: 'halvio-csv-validation-errors-dialog',
  imports: [CsvFileNameComponent, DialogComponent, ImportTableComponent],
  template: `
    <vyn-dialog
      primaryButtonName="Continue"
      [mainTitle]="title()"
      [customButtonHandlers]="true"
      [primaryButtonDisabled]="!valid().length"
      (primaryButtonClicked)="goOn()"
      (secondaryButtonClicked)="dialog.close()"
    >
      <p>
        Fix the errors below to include these teammates. Any rows still showing errors won't receive an
        invite.
      </p>
      <halvio-csv-file-name [name]="data.fileName" (reupload)="dialog.close({ action: 'reupload' })" />
      <halvio-import-table [rows]="listed()" (edited)="edit($event)" />
    </vyn-dialog>
  `,
  styles: `
    p {
      margin: 0 0 12px;
      color: var(--color-text-secondary);
    }
  `,
})
export class CsvValidationErrorsDialogComponent {
  protected readonly data = inject<ValidationErrorsData>(MAT_DIALOG_DATA);
  protected readonly dialog = inject<MatDialogRef<unknown, ValidationErrorsResult>>(MatDialogRef);

  private readonly rows = signal(this.data.users);
  /** The rows in the list. They stay once they are right, so that nothing moves away under the pointer. */
  private readonly listedRows = new Set(this.data.users.filter(hasErrors).map(({ row }) => row));
  protected readonly listed = computed(() => this.rows().filter(({ row }) => this.listedRows.has(row)));
  protected readonly valid = computed(() => this.rows().filter((row) => !hasErrors(row)));
  protected readonly title = computed(() =>
    StringUtils.count(this.rows().length - this.valid().length, 'error'),
  );

  protected edit(edit: RowEdit): void {
    this.rows.update((rows) => withEdit(rows, edit, this.data.existingEmails));
  }

  protected goOn(): void {
    this.dialog.close({ action: 'continue', users: this.valid().map(importedRow) });
  }
}
