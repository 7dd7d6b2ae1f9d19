import { Component, TemplateRef, computed, inject, signal, viewChild } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Delete_Outline, Edit_Outline, Todos_Fill } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { TableCellEdit } from '@client/ui-kit/table/cells/editable-cell.component';
import { TableConfig, TableSort } from '@client/ui-kit/table/table-config';
import { TableComponent } from '@client/ui-kit/table/table.component';

import { PEOPLE, Person } from '../people';
import { TableDialog } from './table-dialog';

type Content = 'rows' | 'none' | 'nothing found' | 'loading';

/** A table of everybody, with all that tables can do. */
@Component({
  selector: 'gallery-tables',
  imports: [AvatarComponent, ButtonComponent, MatTooltip, TableComponent, TooltipIfClippedDirective],
  template: `
    <h1>Tables</h1>
    <div class="choices">
      @for (name of contents; track name) {
        <button
          class="vyn-button vyn-secondary small-button"
          [attr.aria-pressed]="content() === name"
          (click)="content.set(name)"
        >
          Show {{ name }}
        </button>
      }
      <button class="vyn-button vyn-primary small-button" (click)="openDialog()">Edit in a dialog</button>
    </div>
    <section>
      <vyn-table
        aria-label="People"
        [tableConfig]="config()"
        [scrollRightBuffer]="16"
        [loading]="content() === 'loading'"
        (cellEdited)="edit($event)"
        (sort)="order.set($event)"
        (handleAction)="act($event.action, $event.item)"
        (handleSelectionAction)="report.set($event.action + ': ' + namesOf($event.selectedItems))"
      />
    </section>
    <output>{{ report() }}</output>

    <ng-template #person let-person>
      <span class="person">
        <vyn-avatar
          alt=""
          size="medium"
          [name]="person.name"
          [src]="undefined"
          [srcVersion]="undefined"
          [color]="1 + (person.name.length % 8)"
          [loadingUser]="false"
        />
        <span class="cell-text" matTooltip vynTooltipIfClipped [tooltip]="person.name">{{
          person.name
        }}</span>
      </span>
    </ng-template>
  `,
  styleUrl: './tables.page.scss',
  host: { role: 'main' },
})
export class TablesPage {
  private readonly dialogs = inject(DialogService);
  private readonly person = viewChild.required<TemplateRef<{ $implicit: Person }>>('person');

  protected readonly contents: readonly Content[] = ['rows', 'none', 'nothing found', 'loading'];
  protected readonly content = signal<Content>('rows');
  protected readonly order = signal<TableSort>({ sortProperty: 'name', sortDirection: 'asc' });
  protected readonly report = signal('Nothing was done yet');

  private readonly everybody = signal(PEOPLE);
  private readonly people = computed(() => {
    const { sortProperty, sortDirection } = this.order();
    const property = sortProperty as keyof Person;
    const factor = sortDirection === 'asc' ? 1 : -1;
    return this.everybody().toSorted((a, b) => factor * (a[property] < b[property] ? -1 : 1));
  });

  protected readonly config = computed<TableConfig<Person>>(() => ({
    ...this.order(),
    items: this.content() === 'rows' ? this.people() : [],
    trackBy: (_, { id }) => id,
    showHeader: true,
    selectable: true,
    itemLabel: { singular: 'person', plural: 'people' },
    itemClick: (_, { name }) => this.report.set(`open: ${name}`),
    searchText: this.content() === 'nothing found' ? 'Zacharias' : '',
    zeroState: { title: 'Nobody is here yet', description: 'People show up once they were invited.' },
    selectionActions: [
      { name: 'message', label: 'Message' },
      {
        name: 'remove',
        label: 'Remove',
        icon: Delete_Outline,
        iconOnly: true,
        disabled: (people) => people.some(isOwner),
        disabledTooltip: 'The owner has to stay',
      },
    ],
    columns: [
      { name: 'name', label: 'Name', width: '45%', sortable: true, customTemplate: this.person() },
      { name: 'email', label: 'E-mail', sortable: true, editable: {} },
      { name: 'id', label: 'Number', width: '120px' },
      {
        actions: [
          { name: 'rename', label: 'Rename', icon: Edit_Outline },
          { name: 'assign', label: ({ name }) => `Ask ${name.split(' ')[0]}`, icon: Todos_Fill },
          {
            name: 'remove',
            label: 'Remove',
            icon: Delete_Outline,
            disabled: isOwner,
            disabledTooltip: 'The owner has to stay',
          },
        ],
      },
    ],
  }));

  protected act(action: string, person: Person): void {
    this.report.set(`${action}: ${person.name}`);
    if (action === 'remove') {
      this.everybody.update((people) => people.filter(({ id }) => id !== person.id));
    }
  }

  protected edit({ item, field, value }: TableCellEdit<Person>): void {
    this.report.set(`${field}: ${value}`);
    this.everybody.update((people) =>
      people.map((person) => (person.id === item.id ? { ...person, [field]: value } : person)),
    );
  }

  protected namesOf(people: readonly Person[]): string {
    return people.map(({ name }) => name).join(', ');
  }

  protected openDialog(): void {
    void this.dialogs.open(TableDialog, { width: '640px', data: { title: 'Check the import' } });
  }
}

function isOwner({ id }: Person): boolean {
  return id === 'p0';
}
