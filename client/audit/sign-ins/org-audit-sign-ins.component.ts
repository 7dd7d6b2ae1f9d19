import { Component, computed, inject, input } from '@angular/core';

import { AuditLogComponent } from '../audit-log.component';
import { AuditSearch } from '../state/audit-search';
import { AuditViewState } from '../state/audit-view-state';
import { AuditFacade } from '../state/audit.facade';

/** Who has signed in to the org, and who has tried to. */
@Component({
  selector: 'halvio-org-audit-sign-ins',
  imports: [AuditLogComponent],
  template: `
    <halvio-audit-log
      failure="Couldn't load the sign-ins."
      name="Sign-ins"
      nothing="No audit entries found"
      searchName="Search Audits"
      [columns]="columns"
      [rightSideBuffer]="rightSideBuffer()"
      [rows]="rows()"
      [search]="search"
    />
  `,
  styles: `
    :host {
      display: contents;
    }
  `,
})
export class OrgAuditSignInsComponent {
  readonly rightSideBuffer = input.required<number>();

  private readonly filter = inject(AuditViewState).signInsFilter;
  protected readonly search = new AuditSearch(inject(AuditFacade).signIns, this.filter, (period) => {
    const { searchText } = this.filter();
    return { ...(searchText && { searchText }), ...period };
  });
  protected readonly rows = computed(() =>
    this.search.list.entries().map((entry) => ({
      ...entry,
      displayAction: entry.status === 'Failure' ? `Failed ${entry.eventType}` : entry.eventType,
    })),
  );
  protected readonly columns = [
    { name: 'name', label: 'Name', sortable: true },
    { name: 'displayAction', label: 'Action', allowCellTextWrap: true },
    { name: 'eventDateTime', label: 'Date & Time', sortable: true },
    { name: 'ipAddress', label: 'IP Address', sortable: true },
    { name: 'location', label: 'Location', sortable: true },
  ];
}
