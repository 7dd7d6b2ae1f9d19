import { Component, computed, input, output, signal } from '@angular/core';

import { sortByText } from '@client/core/utils/sorting';
import { TableColumn, TableConfig, TableSort } from '@client/ui-kit/table/table-config';
import { TableComponent } from '@client/ui-kit/table/table.component';

import { ImportField } from './csv-columns';
import { CheckedRow, RowEdit, errorsIn } from './import-rows';

const COLUMNS: readonly { readonly name: ImportField; readonly label: string; readonly width?: string }[] = [
  { name: 'email', label: 'Email', width: '28%' },
  { name: 'firstName', label: 'First Name' },
  { name: 'lastName', label: 'Last Name' },
  { name: 'nickname', label: 'Nickname' },
  { name: 'jobTitle', label: 'Job Title' },
  { name: 'location', label: 'Location' },
];

/** People from a file, whose cells can be put right. Those with errors are marked and say why. */
@Component({
  selector: 'halvio-import-table',
  imports: [TableComponent],
  template: `
    <vyn-table
      aria-label="People in the file"
      [tableConfig]="config()"
      [rowHeight]="44"
      [loading]="loading()"
      [loadingReplacesContent]="true"
      (sort)="tableSort.set($event)"
      (cellEdited)="edit($event.item, $event.field, $event.value)"
    />
  `,
  styles: `
    :host {
      display: block;
      height: 400px;

      // Six columns need all the room that a narrow window has.
      @media (width < 1000px) {
        --vyn-table-cell-padding: 8px;
      }
    }
  `,
})
export class ImportTableComponent {
  readonly rows = input.required<readonly CheckedRow[]>();
  readonly loading = input(false);
  readonly edited = output<RowEdit>();

  protected readonly tableSort = signal<TableSort>({ sortProperty: 'email', sortDirection: 'asc' });
  protected readonly config = computed((): TableConfig<CheckedRow> => {
    const { sortProperty, sortDirection } = this.tableSort();
    return {
      sortProperty,
      sortDirection,
      items: sortByText(this.rows(), sortProperty as keyof CheckedRow, sortDirection === 'desc'),
      trackBy: (_, { row }) => row,
      showHeader: true,
      columns: COLUMNS.map(({ name, ...look }): TableColumn<CheckedRow> => ({
        ...look,
        name,
        sortable: true,
        editable: {},
        cellClass: (row) => (errorsIn(row, name).length ? 'cell-error' : ''),
        cellTooltip: (row) => errorsIn(row, name).join('. '),
      })),
    };
  });

  protected edit({ row }: CheckedRow, field: string, value: string): void {
    this.edited.emit({ row, field: field as ImportField, value });
  }
}
