import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  TemplateRef,
  computed,
  effect,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { FormsModule, ReactiveFormsModule } from '@angular/forms';
import { MatTooltip } from '@angular/material/tooltip';

import { BasePageComponent } from '@client/core/facade/base-page.component';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ChipComponent } from '@client/ui-kit/chip/chip.component';
import { DateRange } from '@client/ui-kit/date-time/date/date-range';
import { DateRangePickerComponent } from '@client/ui-kit/date-time/date/date-range-picker.component';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { SelectComponent } from '@client/ui-kit/select/select.component';
import { TimeCellComponent } from '@client/ui-kit/table/cells/time-cell.component';
import { TableConfig, TableSort } from '@client/ui-kit/table/table-config';
import { TableComponent } from '@client/ui-kit/table/table.component';
import {
  AuditPeriod,
  FileAuditAction,
  FileAuditEntry,
  FileAuditFilter,
} from '@common/protocol/audit-records';

import { RecordedNameComponent } from '../recorded-name.component';
import { AuditCriteria, sortedBy } from '../state/audit-list';
import { AuditViewState, FilesFilter, isWhole, periodOf } from '../state/audit-view-state';
import { AuditFacade } from '../state/audit.facade';
import { followCriteria, sameContent, searchField } from '../state/follow-criteria';
import { channelWhereCode, describeAuditLocation, parseWhereCode } from './audit-places';
import { FileAuditSummaryTilesComponent } from './file-audit-summary-tiles.component';

interface FileEventRow extends FileAuditEntry {
  readonly displayWhere: string;
  readonly displayFrom: string;
}

const KINDS = [
  { code: 'PublicChannel', label: 'All public channels' },
  { code: 'PrivateChannel', label: 'All private channels' },
  { code: 'DM', label: 'All DMs' },
  { code: 'OrgLibrary', label: 'Org Library' },
];

/** What people did with files, in chats and in the library. */
@Component({
  selector: 'halvio-org-audit-files',
  imports: [
    ButtonComponent,
    ChipComponent,
    DateRangePickerComponent,
    FileAuditSummaryTilesComponent,
    FormsModule,
    InputFieldDirective,
    MatTooltip,
    NgTemplateOutlet,
    ReactiveFormsModule,
    RecordedNameComponent,
    SelectComponent,
    TableComponent,
    TimeCellComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './org-audit-files.component.html',
  styleUrl: './org-audit-files.component.scss',
})
export class OrgAuditFilesComponent extends BasePageComponent {
  readonly rightSideBuffer = input.required<number>();

  private readonly users = inject(UsersFacade);
  private readonly audit = inject(AuditFacade);
  protected readonly list = this.audit.fileEvents;
  protected readonly summary = this.audit.state.summary;
  protected readonly summaryStatus = this.audit.summaryStatus;
  private readonly view = inject(AuditViewState);
  protected readonly filter = this.view.filesFilter;
  protected readonly range = computed(() => this.view.rangeOf(this.filter()));
  protected readonly search = searchField(this.filter);
  protected readonly sort = signal<TableSort>({ sortProperty: 'eventDateTime', sortDirection: 'desc' });

  protected readonly actions = Object.values(FileAuditAction);
  protected readonly places = computed(() => [
    ...KINDS,
    ...this.audit.state
      .channels()
      .map(({ channelId, name }) => ({ code: channelWhereCode(channelId), label: `#${name}` })),
  ]);

  private readonly period = computed((): AuditPeriod => periodOf(this.range()), {
    equal: sameContent,
  });
  private readonly criteria = computed(
    (): AuditCriteria<FileAuditFilter> => {
      const { actions, file, where: code } = this.filter();
      const searchText = this.filter().searchText.trim();
      const where = parseWhereCode(code);
      return {
        filter: {
          ...this.period(),
          ...(searchText && { searchText }),
          ...(actions.length > 0 && { actions }),
          ...(where && { where }),
          ...(file && { fileId: file.id }),
        },
        sortBy: sortedBy(this.sort().sortProperty, this.sort()),
      };
    },
    { equal: sameContent },
  );
  private readonly fileId = computed(() => this.filter().file?.id);

  protected readonly rows = computed(() =>
    this.list.entries().map((entry): FileEventRow => ({
      ...entry,
      displayWhere: (entry.linkedCopy ? 'Linked copy in ' : '') + describeAuditLocation(entry.where),
      displayFrom: describeAuditLocation(entry.from),
    })),
  );
  private readonly name = viewChild.required<TemplateRef<{ $implicit: FileEventRow }>>('name');
  private readonly action = viewChild.required<TemplateRef<{ $implicit: FileEventRow }>>('action');
  private readonly file = viewChild.required<TemplateRef<{ $implicit: FileEventRow }>>('file');
  private readonly where = viewChild.required<TemplateRef<{ $implicit: FileEventRow }>>('where');
  private readonly time = viewChild.required<TemplateRef<{ $implicit: FileEventRow }>>('time');
  private readonly columns = computed((): TableConfig<FileEventRow>['columns'] => [
    { name: 'name', label: 'Name', width: '14%', sortable: true, customTemplate: this.name() },
    { name: 'action', label: 'Action', width: '13%', sortable: true, customTemplate: this.action() },
    { name: 'fileName', label: 'File', width: '18%', sortable: true, customTemplate: this.file() },
    { name: 'displayWhere', label: 'Where', width: '24%', customTemplate: this.where() },
    {
      name: 'eventDateTime',
      label: 'Date & Time',
      width: '15%',
      sortable: true,
      customTemplate: this.time(),
    },
    { name: 'ipAddress', label: 'IP Address', width: '16%' },
  ]);
  protected readonly tableConfig = computed((): TableConfig<FileEventRow> => ({
    ...this.sort(),
    items: this.rows(),
    columns: this.columns(),
    showHeader: true,
    trackBy: (_, { auditEventId }) => auditEventId,
    zeroState: {
      title: 'No file events found',
      description: 'Try adjusting your search criteria or date range',
    },
  }));

  constructor() {
    super();
    followCriteria(this.list, this.criteria);
    effect(() => {
      const [fileId, period] = [this.fileId(), this.period()];
      untracked(() => (fileId ? this.audit.loadSummary(fileId, period) : this.audit.clearSummary()));
    });
  }

  protected override initializePageData(): void {
    void this.users.loadAllUsers();
    void this.audit.loadChannels();
  }

  protected change(changes: Partial<FilesFilter>): void {
    this.filter.update((filter) => ({ ...filter, ...changes }));
  }

  protected setRange(range: DateRange | undefined): void {
    if (isWhole(range)) {
      this.change({ range });
    }
  }
}
