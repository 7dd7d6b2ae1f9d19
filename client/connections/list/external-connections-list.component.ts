import { CdkFixedSizeVirtualScroll, CdkVirtualForOf, CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { DatePipe } from '@angular/common';
import { Component, computed, input, output } from '@angular/core';

import { ShownConnection } from '@client/orgs/org/connections/external-connection';
import { OrgLogoComponent } from '@client/ui-kit/avatar/org-logo.component';
import { Arrow_Right, IconComponent } from '@client/ui-kit/icons';

import { invitedOrgOf } from '../invited-org';

/** Connections as rows, of which only those near the view are drawn. */
@Component({
  selector: 'halvio-external-connections-list',
  imports: [
    CdkFixedSizeVirtualScroll,
    CdkVirtualForOf,
    CdkVirtualScrollViewport,
    DatePipe,
    IconComponent,
    OrgLogoComponent,
  ],
  templateUrl: './external-connections-list.component.html',
  styleUrl: './external-connections-list.component.scss',
  host: { role: 'list' },
})
export class ExternalConnectionsListComponent {
  readonly connections = input.required<readonly ShownConnection[]>();
  readonly rightSideBuffer = input(0);
  readonly goToConnection = output<string>();

  protected readonly icons = { Arrow_Right };
  protected readonly rows = computed(() =>
    this.connections().map((connection) => ({ connection, org: invitedOrgOf(connection) })),
  );

  protected readonly idOf = (_: number, { connection }: { connection: ShownConnection }) => connection.id;
}
