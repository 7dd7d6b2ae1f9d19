import { Component, TemplateRef, computed, inject, input, signal, viewChild } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';

import { BasePageComponent } from '@client/core/facade/base-page.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { DateRange } from '@client/ui-kit/date-time/date/date-range';
import { DateRangePickerComponent } from '@client/ui-kit/date-time/date/date-range-picker.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { TimeCellComponent } from '@client/ui-kit/table/cells/time-cell.component';
import { TableConfig, TableSort } from '@client/ui-kit/table/table-config';
import { TableComponent } from '@client/ui-kit/table/table.component';
import { AuditEntry, AuditPeriod } from '@common/protocol/audit-records';

import { RecordedNameComponent } from '../recorded-name.component';
import { AuditCriteria, sortedBy } from '../state/audit-list';
import { AuditViewState, isWhole, periodOf } from '../state/audit-view-state';
import { AuditFacade } from '../state/audit.facade';
import { followCriteria, sameContent, searchField } from '../state/follow-criteria';

interface SignInRow extends AuditEntry {
  readonly displayAction: string;
}

/** Who has signed in to the org, and who has tried to. */
@Component({
  selector: 'halvio-org-audit-sign-ins',
  imports: [
    DateRangePickerComponent,
    InputFieldDirective,
    ReactiveFormsModule,
    RecordedNameComponent,
    TableComponent,
    TimeCellComponent,
  ],
  templateUrl: './org-audit-sign-ins.component.html',
  styleUrl: './org-audit-sign-ins.component.scss',
})
export class OrgAuditSignInsComponent extends BasePageComponent {
  readonly rightSideBuffer = input.required<number>();

  private readonly users = inject(UsersFacade);
  protected readonly list = inject(AuditFacade).signIns;
  private readonly view = inject(AuditViewState);
  protected readonly filter = this.view.signInsFilter;
  protected readonly range = computed(() => this.view.rangeOf(this.filter()));
  protected readonly search = searchField(this.filter);
  protected readonly sort = signal<TableSort>({ sortProperty: 'eventDateTime', sortDirection: 'desc' });

  private readonly criteria = computed(
    (): AuditCriteria<AuditPeriod> => {
      const { searchText } = this.filter();
      return {
        filter: { ...(searchText && { searchText }), ...periodOf(this.range()) },
        sortBy: sortedBy(this.sort().sortProperty, this.sort()),
      };
    },
    { equal: sameContent },
  );

  protected readonly rows = computed(() =>
    this.list.entries().map((entry): SignInRow => ({
      ...entry,
      displayAction: entry.status === 'Failure' ? `Failed ${entry.eventType}` : entry.eventType,
    })),
  );
  private readonly name = viewChild.required<TemplateRef<{ $implicit: SignInRow }>>('name');
  private readonly time = viewChild.required<TemplateRef<{ $implicit: SignInRow }>>('time');
  private readonly columns = computed((): TableConfig<SignInRow>['columns'] => [
    { name: 'name', label: 'Name', sortable: true, customTemplate: this.name() },
    { name: 'displayAction', label: 'Action' },
    { name: 'eventDateTime', label: 'Date & Time', sortable: true, customTemplate: this.time() },
    { name: 'ipAddress', label: 'IP Address', sortable: true },
    { name: 'location', label: 'Location', sortable: true },
  ]);
  protected readonly tableConfig = computed((): TableConfig<SignInRow> => ({
    ...this.sort(),
    items: this.rows(),
    columns: this.columns(),
    showHeader: true,
    trackBy: (_, { auditEventId }) => auditEventId,
    zeroState: {
      title: 'No audit entries found',
      description: 'Try adjusting your search criteria or date range',
    },
  }));

  constructor() {
    super();
    followCriteria(this.list, this.criteria);
  }

  protected override initializePageData(): void {
    void this.users.loadAllUsers();
  }

  protected setRange(range: DateRange | undefined): void {
    if (isWhole(range)) {
      this.filter.update((filter) => ({ ...filter, range }));
    }
  }
}
