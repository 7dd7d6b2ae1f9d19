import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MAT_DIALOG_DATA, MatDialogRef } from '@angular/material/dialog';
import { MatTooltip } from '@angular/material/tooltip';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { SelectComponent } from '@client/ui-kit/select/select.component';

import { CSV_FIELD_OPTIONS, ColumnMapping, ImportField } from './csv-columns';

export interface ColumnMapperData {
  readonly headers: readonly string[];
  readonly autoMapping: ColumnMapping;
}

/** Asks for the meaning of a file's columns. Closes with the mapping. */
@Component({
  selector: 'halvio-csv-column-mapper-dialog',
  imports: [DialogComponent, FormsModule, MatTooltip, SelectComponent, TooltipIfClippedDirective],
  template: `
    <vyn-dialog
      mainTitle="Map CSV Columns"
      primaryButtonName="Confirm"
      [customButtonHandlers]="true"
      [primaryButtonDisabled]="!hasEmail()"
      (primaryButtonClicked)="dialog.close(mapping())"
      (secondaryButtonClicked)="dialog.close()"
    >
      <p>Assign each CSV column to a user field, or skip columns you don't need.</p>
      <div class="columns">
        <strong>CSV Name</strong>
        <strong>User Field</strong>
        @for (header of headers; track header) {
          <span class="header" matTooltip vynTooltipIfClipped [tooltip]="header">{{
            header || '(no name)'
          }}</span>
          <vyn-select
            placeholder="Skip"
            labelProperty="label"
            valueProperty="value"
            [aria-label]="header || 'Column without a name'"
            [options]="optionsFor(header)"
            [ngModel]="mapping().get(header) ?? ''"
            (ngModelChange)="choose(header, $event)"
          />
        }
      </div>
      @if (!hasEmail()) {
        <p class="error" role="status">An email column must be mapped to continue.</p>
      }
    </vyn-dialog>
  `,
  styles: `
    p {
      margin: 0 0 16px;
      color: var(--color-text-secondary);
    }

    .columns {
      display: grid;
      grid-template-columns: minmax(0, 1fr) minmax(0, 1fr);
      gap: 8px 16px;
      align-items: center;
    }

    .header {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    .error {
      margin: 12px 0 0;
      color: var(--color-text-error);
    }
  `,
})
export class CsvColumnMapperDialogComponent {
  private readonly data = inject<ColumnMapperData>(MAT_DIALOG_DATA);
  protected readonly dialog = inject<MatDialogRef<unknown, ColumnMapping>>(MatDialogRef);

  /** The headers, by which columns are known. Equal ones are chosen together. */
  protected readonly headers = [...new Set(this.data.headers)];
  protected readonly mapping = signal(this.data.autoMapping);
  protected readonly hasEmail = computed(() => [...this.mapping().values()].includes('email'));

  /** The fields that no other column has taken. */
  protected optionsFor(header: string) {
    const taken = [...this.mapping()].filter(([other]) => other !== header).map(([, field]) => field);
    return CSV_FIELD_OPTIONS.filter(({ value }) => !value || !taken.includes(value));
  }

  protected choose(header: string, field: ImportField | '' | null): void {
    this.mapping.update((mapping) => {
      const others = [...mapping].filter(([other]) => other !== header);
      return new Map(field ? [...others, [header, field]] : others);
    });
  }
}
