/*
 * Offers the connections that need attention as a menu behind a button, whose badge is the number
 * of rows. The rows are derived from OrgsFacade, so badge and menu change together when its list
 * does. Choosing an entry leads either to the invitation or to the connection itself, depending on
 * its status.
 */
import { CdkMenu, CdkMenuItem, CdkMenuTrigger } from '@angular/cdk/menu';
import { ConnectedPosition } from '@angular/cdk/overlay';
import { Component, computed, inject } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ShownConnection } from '@client/orgs/org/connections/external-connection';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { OrgLogoComponent } from '@client/ui-kit/avatar/org-logo.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ExternalConnection_Duotone, IconComponent } from '@client/ui-kit/icons';
import { ListItemComponent } from '@client/ui-kit/list-item/list-item.component';
import { ExternalConnectionStatus } from '@common/protocol/org-records';

import { inviteOpener } from '../invitation/load-invite';
import { invitedOrgOf } from '../invited-org';

/**
 * Puts the menu's top end corner on the button's top start corner, which opens it to the left in
 * left-to-right text. It is the only position given, so the overlay has no other side to switch
 * to.
 */
const AT_THE_LEFT: ConnectedPosition[] = [
  { originX: 'start', originY: 'top', overlayX: 'end', overlayY: 'top' },
];

/** The button of the tray that opens the list of connections which wait for this person. */
@Component({
  selector: 'halvio-pending-connections',
  imports: [
    ButtonComponent,
    CdkMenu,
    CdkMenuItem,
    CdkMenuTrigger,
    IconComponent,
    ListItemComponent,
    MatTooltip,
    OrgLogoComponent,
  ],
  template: `
    <button
      class="vyn-button vyn-tertiary"
      matTooltip="Pending External Connections"
      matTooltipPosition="left"
      [contentIsIcon]="true"
      [badge]="rows().length"
      [cdkMenuTriggerFor]="menu"
      [cdkMenuPosition]="positions"
    >
      <vyn-icon class="small-icon" [icon]="icons.ExternalConnection_Duotone" />
      <span class="visually-hidden">Pending External Connections</span>
    </button>
    <ng-template #menu>
      <menu cdkMenu class="vyn-menu" aria-label="Pending External Connections" animate.enter="menu-enter">
        <p class="menu-label" role="presentation">Pending External Connections</p>
        @for (row of rows(); track row.connection.id) {
          <li cdkMenuItem (cdkMenuItemTriggered)="goToConnectionOrInvite(row.connection)">
            <span class="entry">
              <vyn-org-logo size="medium" [org]="row.org" />
              <span class="name">{{ row.org.name }}</span>
            </span>
          </li>
        }
      </menu>
    </ng-template>
  `,
  styles: `
    .vyn-menu {
      width: 274px;
    }

    .entry {
      display: flex;
      gap: 8px;
      align-items: center;
    }

    .name {
      overflow: hidden;
      text-overflow: ellipsis;
    }
  `,
})
export class PendingConnectionsComponent {
  private readonly orgs = inject(OrgsFacade);
  private readonly openInvite = inviteOpener();
  protected readonly icons = { ExternalConnection_Duotone };
  protected readonly positions = AT_THE_LEFT;
  /**
   * Pairs each connection with the org to display, so that the template needn't work out the org
   * for both logo and name. The menu tracks rows by connection id, which lets an entry keep its
   * element although these pair objects are new after each recalculation.
   */
  protected readonly rows = computed(() =>
    this.orgs
      .connectionsNeedingAttention()
      .map((connection) => ({ connection, org: invitedOrgOf(connection) })),
  );

  /**
   * Takes the status from the row that was chosen. The list may hold connections in other states
   * than pending, which is why there are two ways to go on.
   */
  protected goToConnectionOrInvite({ id, connectionStatus }: ShownConnection): void {
    if (connectionStatus === ExternalConnectionStatus.Pending) {
      // A pending connection still awaits an answer, so its invitation is opened.
      this.openInvite(id);
    } else {
      // Anything else, such as an active connection, opens as a connection.
      this.orgs.connections.openExternalConnection(id);
    }
  }
}
