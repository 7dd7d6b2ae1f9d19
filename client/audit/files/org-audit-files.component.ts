import { NgTemplateOutlet } from '@angular/common';
import { Component, TemplateRef, computed, effect, inject, input, untracked, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { MatTooltip } from '@angular/material/tooltip';

import { BasePageComponent } from '@client/core/facade/base-page.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ChipComponent } from '@client/ui-kit/chip/chip.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { SelectComponent } from '@client/ui-kit/select/select.component';
import { TableColumn } from '@client/ui-kit/table/table-config';
import { FileAuditAction, FileAuditEntry } from '@common/protocol/audit-records';

import { AuditLogComponent } from '../audit-log.component';
import { AuditSearch } from '../state/audit-search';
import { AuditViewState, FilesFilter } from '../state/audit-view-state';
import { AuditFacade } from '../state/audit.facade';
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
    AuditLogComponent,
    ButtonComponent,
    ChipComponent,
    FileAuditSummaryTilesComponent,
    FormsModule,
    MatTooltip,
    NgTemplateOutlet,
    SelectComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './org-audit-files.component.html',
  styleUrl: './org-audit-files.component.scss',
})
export class OrgAuditFilesComponent extends BasePageComponent {
  readonly rightSideBuffer = input.required<number>();

  private readonly audit = inject(AuditFacade);
  protected readonly summary = this.audit.state.summary;
  protected readonly summaryStatus = this.audit.summaryStatus;
  protected readonly filter = inject(AuditViewState).filesFilter;
  protected readonly search = new AuditSearch(this.audit.fileEvents, this.filter, (period) => {
    const { actions, file, where: code } = this.filter();
    const searchText = this.filter().searchText.trim();
    const where = parseWhereCode(code);
    return {
      ...period,
      ...(searchText && { searchText }),
      ...(actions.length > 0 && { actions }),
      ...(where && { where }),
      ...(file && { fileId: file.id }),
    };
  });

  protected readonly actions = Object.values(FileAuditAction);
  protected readonly places = computed(() => [
    ...KINDS,
    ...this.audit.state
      .channels()
      .map(({ channelId, name }) => ({ code: channelWhereCode(channelId), label: `#${name}` })),
  ]);

  private readonly fileId = computed(() => this.filter().file?.id);

  protected readonly rows = computed(() =>
    this.search.list.entries().map((entry): FileEventRow => ({
      ...entry,
      displayWhere: (entry.linkedCopy ? 'Linked copy in ' : '') + describeAuditLocation(entry.where),
      displayFrom: describeAuditLocation(entry.from),
    })),
  );
  private readonly action = viewChild.required<TemplateRef<{ $implicit: FileEventRow }>>('action');
  private readonly file = viewChild.required<TemplateRef<{ $implicit: FileEventRow }>>('file');
  private readonly where = viewChild.required<TemplateRef<{ $implicit: FileEventRow }>>('where');
  protected readonly columns = computed((): readonly TableColumn<FileEventRow>[] => [
    { name: 'name', label: 'Name', width: '14%', sortable: true },
    { name: 'action', label: 'Action', width: '13%', sortable: true, customTemplate: this.action() },
    { name: 'fileName', label: 'File', width: '18%', sortable: true, customTemplate: this.file() },
    { name: 'displayWhere', label: 'Where', width: '24%', customTemplate: this.where() },
    { name: 'eventDateTime', label: 'Date & Time', width: '15%', sortable: true },
    { name: 'ipAddress', label: 'IP Address', width: '16%' },
  ]);

  constructor() {
    super();
    effect(() => {
      const [fileId, period] = [this.fileId(), this.search.period()];
      untracked(() => (fileId ? this.audit.loadSummary(fileId, period) : this.audit.clearSummary()));
    });
  }

  protected override initializePageData(): void {
    void this.audit.loadChannels();
  }

  protected change(changes: Partial<FilesFilter>): void {
    this.filter.update((filter) => ({ ...filter, ...changes }));
  }
}
