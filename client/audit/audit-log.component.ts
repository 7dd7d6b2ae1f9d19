import { Component, TemplateRef, computed, inject, input, viewChild } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';

import { BasePageComponent } from '@client/core/facade/base-page.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { DateRangePickerComponent } from '@client/ui-kit/date-time/date/date-range-picker.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { TimeCellComponent } from '@client/ui-kit/table/cells/time-cell.component';
import { TableColumn, TableConfig } from '@client/ui-kit/table/table-config';
import { TableComponent } from '@client/ui-kit/table/table.component';
import { AuditPeriod } from '@common/protocol/audit-records';

import { RecordedNameComponent } from './recorded-name.component';
import { AuditSearch } from './state/audit-search';

interface LogEntry {
  readonly auditEventId: string;
  readonly userId: string;
  readonly name: string;
  readonly eventDateTime: string;
}

/** A log of what people have done, with what narrows it down. Its content are further filters, and what stands below. */
@Component({
  selector: 'halvio-audit-log',
  imports: [
    DateRangePickerComponent,
    InputFieldDirective,
    ReactiveFormsModule,
    RecordedNameComponent,
    TableComponent,
    TimeCellComponent,
  ],
  template: `
    <div class="controls">
      <div class="search">
        <input
          type="search"
          [attr.aria-label]="searchName()"
          [formControl]="search().text"
          [placeholder]="searchName()"
        />
      </div>
      <ng-content select="[filters]" />
      <vyn-date-range-picker [value]="search().range()" (valueChange)="search().setRange($event)" />
    </div>
    <ng-content />
    <vyn-table
      [aria-label]="name()"
      [failure]="failure()"
      [hasFailed]="search().list.status() === 'failed'"
      [loading]="search().list.isLoading()"
      [scrollRightBuffer]="rightSideBuffer()"
      [tableConfig]="tableConfig()"
      (nearBottomEdge)="search().list.loadMore()"
      (retry)="search().list.retry()"
      (sort)="search().sort.set($event)"
    />
    <ng-template #person let-row><halvio-recorded-name [entry]="row" /></ng-template>
    <ng-template #time let-row><vyn-time-cell [time]="row.eventDateTime" /></ng-template>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: 12px;
      height: 100%;
      min-height: 0;
    }

    .controls {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
      align-items: center;
    }

    .search {
      flex: 1 1 240px;
      max-width: 340px;
    }

    input {
      width: 100%;
    }

    vyn-date-range-picker {
      margin-left: auto;
    }

    @media (width < 640px) {
      .search {
        max-width: none;
      }

      vyn-date-range-picker {
        margin-left: 0;
      }
    }

    vyn-table {
      flex: 1;
      min-height: 0;
    }
  `,
})
export class AuditLogComponent<
  Row extends LogEntry,
  Entry extends LogEntry,
  Filter extends AuditPeriod,
> extends BasePageComponent {
  readonly name = input.required<string>();
  readonly searchName = input.required<string>();
  /** What is said when the log couldn't be loaded. */
  readonly failure = input.required<string>();
  /** What is said when nothing fits. */
  readonly nothing = input.required<string>();
  readonly search = input.required<AuditSearch<Entry, Filter>>();
  readonly rows = input.required<readonly Row[]>();
  /** Columns with the name and the time need no template. */
  readonly columns = input.required<readonly TableColumn<Row>[]>();
  readonly rightSideBuffer = input.required<number>();

  private readonly users = inject(UsersFacade);
  private readonly person = viewChild.required<TemplateRef<{ $implicit: Row }>>('person');
  private readonly time = viewChild.required<TemplateRef<{ $implicit: Row }>>('time');
  private readonly shownColumns = computed(() => {
    const templates = new Map([
      ['name', this.person()],
      ['eventDateTime', this.time()],
    ]);
    return this.columns().map((column) => ({
      customTemplate: templates.get(column.name ?? ''),
      ...column,
    }));
  });
  protected readonly tableConfig = computed((): TableConfig<Row> => ({
    ...this.search().sort(),
    items: this.rows(),
    columns: this.shownColumns(),
    showHeader: true,
    trackBy: (_, { auditEventId }) => auditEventId,
    zeroState: { title: this.nothing(), description: 'Try adjusting your search criteria or date range' },
  }));

  protected override initializePageData(): void {
    void this.users.loadAllUsers();
  }
}
