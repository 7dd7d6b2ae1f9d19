import { Component, computed, signal } from '@angular/core';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { TableCellEdit } from '@client/ui-kit/table/cells/editable-cell.component';
import { TableConfig } from '@client/ui-kit/table/table-config';
import { TableComponent } from '@client/ui-kit/table/table.component';

import { PEOPLE, Person } from '../people';

/** An editable table in a dialog. Each edit creates new records, as a store does. */
@Component({
  selector: 'gallery-table-dialog',
  imports: [DialogComponent, TableComponent],
  template: `
    <vyn-dialog primaryButtonName="Import">
      <form (submit)="edits.set(['The form was sent'])">
        <vyn-table
          aria-label="Import"
          scrollStyle="immediate"
          [rowHeight]="44"
          [tableConfig]="config()"
          (cellEdited)="edit($event)"
        />
      </form>
      <output>{{ edits().length }} edits: {{ edits().join(', ') }}</output>
    </vyn-dialog>
  `,
})
export class TableDialog {
  private readonly people = signal(PEOPLE.slice(0, 5));
  protected readonly edits = signal<readonly string[]>([]);

  protected readonly config = computed<TableConfig<Person>>(() => ({
    items: this.people(),
    trackBy: (_, { id }) => id,
    showHeader: true,
    columns: [
      { name: 'id', label: 'Number', width: '96px' },
      {
        name: 'name',
        label: 'Name',
        editable: { placeholder: 'Name' },
        cellClass: ({ name }) => (name ? '' : 'cell-error'),
      },
      // The second person's address can't be edited.
      { name: 'email', label: 'E-mail', editable: { canEdit: ({ id }) => id !== 'p1' } },
    ],
  }));

  protected edit({ item, field, value }: TableCellEdit<Person>): void {
    this.edits.update((edits) => [...edits, `${item.id} ${field} "${value}"`]);
    this.people.update((people) =>
      people.map((person) => (person.id === item.id ? { ...person, [field]: value } : { ...person })),
    );
  }
}
