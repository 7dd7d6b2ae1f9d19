import { Component, TemplateRef, computed, inject, input, output, signal, viewChild } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';

import { searchedText } from '@client/core/forms/searched-text';
import { ShownConnection } from '@client/orgs/org/connections/external-connection';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { Group_Fill } from '@client/ui-kit/icons';
import { TableConfig, TableRowAction } from '@client/ui-kit/table/table-config';
import { TableComponent } from '@client/ui-kit/table/table.component';

import { FIRST_SORT, PersonRow, foundPeople, sortedPeople } from './external-people';
import { ExternalPersonComponent } from './external-person.component';

const trackBy = (_: number, { id }: PersonRow) => id;

/** People of the invited org in a table that can be searched. Buttons beside the search are its content. */
@Component({
  selector: 'halvio-people-table',
  imports: [ExternalPersonComponent, InputFieldDirective, ReactiveFormsModule, TableComponent],
  template: `
    <header>
      <div class="search">
        <input
          type="search"
          [placeholder]="searchLabel()"
          [attr.aria-label]="searchLabel()"
          [formControl]="search"
        />
      </div>
      <ng-content />
    </header>
    <vyn-table
      failure="Couldn't load the members."
      [aria-label]="label()"
      [tableConfig]="tableConfig()"
      [scrollRightBuffer]="rightSideBuffer()"
      [hasFailed]="status() === 'failed'"
      [loading]="isLoading()"
      [loadingReplacesContent]="true"
      (retry)="load()"
      (sort)="sort.set($event)"
      (selectionChange)="selectionChange.emit($event)"
      (handleAction)="handleAction.emit($event)"
    />
    <ng-template #person let-row>
      <halvio-external-person [user]="row" [name]="row.displayName" />
    </ng-template>
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      flex-direction: column;
      gap: 12px;
      min-height: 0;
    }

    header {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
      align-items: center;
    }

    .search {
      flex: 0 1 360px;
      margin-right: auto;
    }

    vyn-table {
      flex: 1;
      min-height: 0;
    }
  `,
})
export class PeopleTableComponent<Row extends PersonRow> {
  readonly label = input.required<string>();
  readonly people = input.required<readonly Row[]>();
  readonly connection = input.required<ShownConnection>();
  readonly rightSideBuffer = input.required<number>();
  readonly isSelectable = input(false);
  readonly actions = input<readonly TableRowAction<Row>[]>([]);
  readonly zeroState = input<{ readonly title: string; readonly description?: string }>();
  readonly selectionChange = output<readonly Row[]>();
  readonly handleAction = output<{ action: string; item: Row }>();

  private readonly person = viewChild.required<TemplateRef<{ $implicit: Row }>>('person');
  private readonly table = viewChild.required<TableComponent<Row>>(TableComponent);

  private readonly connections = inject(OrgsFacade).connections;
  protected readonly status = computed(() => this.connections.details.peopleStatus(this.connection().id));
  protected readonly isLoading = computed(() => !['there', 'failed'].includes(this.status()));
  protected readonly searchLabel = computed(() => {
    const { externalOrg } = this.connection();
    return externalOrg ? `Search ${externalOrg.name} members` : 'Search for members';
  });
  protected readonly search = new FormControl('', { nonNullable: true });
  private readonly searchText = searchedText(this.search);
  protected readonly sort = signal(FIRST_SORT);
  private readonly sorted = computed(() => sortedPeople(this.people(), this.sort()));

  /** The part of the configuration that doesn't change with the rows. */
  private readonly behaviour = computed(() => ({
    trackBy,
    showHeader: true,
    itemLabel: { singular: 'member', plural: 'members' },
    selectable: this.isSelectable(),
    ...(this.isSelectable() && {
      itemClick: (_: MouseEvent, row: Row) => this.table().toggleItem(row),
    }),
    columns: [
      {
        name: 'displayName',
        label: 'Name',
        width: '40%',
        minWidth: '190px',
        sortable: true,
        customTemplate: this.person(),
      },
      { name: 'jobTitle', label: 'Job Title', sortable: true },
      { name: 'location', label: 'Location', sortable: true },
      ...(this.actions().length ? [{ width: '44px', actions: this.actions() }] : []),
    ],
  }));
  protected readonly tableConfig = computed((): TableConfig<Row> => ({
    ...this.sort(),
    ...this.behaviour(),
    items: foundPeople(this.sorted(), this.searchText()),
    searchText: this.searchText(),
    ...(this.zeroState() && { zeroState: { icon: Group_Fill, ...this.zeroState() } }),
  }));

  protected load(): void {
    void this.connections.getExternalConnectionMemberships(this.connection().id);
  }
}
