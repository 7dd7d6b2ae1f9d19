import { Component, Service, computed, inject, input, signal } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { BasePageComponent } from '@client/core/facade/base-page.component';
import { AdminNavigation } from '@client/orgs/admin/admin-navigation';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ExternalConnection_Fill, IconComponent } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';
import { TabGroupComponent } from '@client/ui-kit/tabs/tab-group.component';
import { ExternalConnectionStatus } from '@common/protocol/org-records';
import { Permission } from '@common/protocol/permission';

import { connectionTabs } from './connection-tabs';
import { ExternalConnectionsListComponent } from './external-connections-list.component';

/** Keeps the tab that somebody has chosen last, also while the page is closed. */
@Service()
class ChosenTab {
  readonly alias = signal<string>(ExternalConnectionStatus.Active);
}

/** The page with the org's connections to others, sorted by how far they are. */
@Component({
  selector: 'halvio-external-connections',
  imports: [
    ButtonComponent,
    ExternalConnectionsListComponent,
    IconComponent,
    LoadStateComponent,
    SwapAnimateComponent,
    SwapDirective,
    TabGroupComponent,
  ],
  templateUrl: './external-connections.component.html',
  styleUrl: './external-connections.component.scss',
})
export class ExternalConnectionsComponent extends BasePageComponent {
  /** Pixels up to the window's edge, where the scroll bar stands. */
  readonly rightSideBuffer = input.required<number>();

  private readonly orgs = inject(OrgsFacade);
  private readonly navigation = inject(AdminNavigation);
  protected readonly canCreate = inject(AuthFacade).hasPermission(Permission.CreateExternalConnection);
  protected readonly icons = { ExternalConnection_Fill };

  protected readonly status = computed(() => this.orgs.connections.whole.status());
  protected readonly tabs = computed(() => connectionTabs(this.orgs.externalConnections()));
  protected readonly chosenTab = inject(ChosenTab).alias;
  /** The tab that shows. If the chosen one is empty, another one takes its place. */
  protected readonly tab = computed(
    () => this.tabs().find(({ alias }) => alias === this.chosenTab()) ?? this.tabs()[0],
  );

  protected override initializePageData(): void {
    void this.orgs.loadExternalConnections();
  }

  protected create(): void {
    this.navigation.goTo(AdminNavAliases.CreateExternalConnection);
  }

  protected open(externalConnectionId: string): void {
    this.navigation.goTo(AdminNavAliases.ExternalConnection, { externalConnectionId });
  }
}
