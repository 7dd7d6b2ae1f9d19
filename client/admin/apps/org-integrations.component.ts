/*
 * Lists the org's apps with the names of those who created them, and leads to the page of one app
 * or to the dialogs that add more. The list comes from `OrgsFacade` and the names from
 * `UsersFacade`, and `apps` joins the two. An effect asks for the creators whenever the list
 * changes, so rows can appear first and gain their names later. A newly created custom app is
 * opened through the same `open` as a listed one.
 */
import { DatePipe } from '@angular/common';
import { Component, computed, effect, inject, input, untracked } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { BasePageComponent } from '@client/core/facade/base-page.component';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { sortByText } from '@client/core/utils/sorting';
import { AdminNavigation } from '@client/orgs/admin/admin-navigation';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import { IntegrationIconComponent } from '@client/orgs/identity-avatar/integration-icon.component';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { Arrow_Right, IconComponent, SlashCommand_Fill } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';

import { AppStatusComponent } from './app-status.component';
import { IntegrationCatalogDialogComponent } from './catalog/integration-catalog-dialog.component';
import { CreateCustomAppDialogComponent } from './custom/create-custom-app-dialog.component';

/** The page with the apps of the org, from which admins add others. */
@Component({
  selector: 'halvio-org-integrations',
  imports: [
    AppStatusComponent,
    ButtonComponent,
    DatePipe,
    IconComponent,
    IntegrationIconComponent,
    LoadStateComponent,
    MatTooltip,
    TooltipIfClippedDirective,
  ],
  templateUrl: './org-integrations.component.html',
  styleUrl: './org-integrations.component.scss',
})
export class OrgIntegrationsComponent extends BasePageComponent {
  /** Pixels up to the window's edge, where the scroll bar stands. */
  readonly rightSideBuffer = input.required<number>();

  /**
   * These injected fields have to stay above `status` and `apps`, since field initializers run in
   * order and `status` reads `orgs` at once.
   */
  private readonly orgs = inject(OrgsFacade);
  private readonly users = inject(UsersFacade);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(AdminNavigation);
  protected readonly canCreate = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableCustomIntegrations);
  protected readonly icons = { Arrow_Right, SlashCommand_Fill };

  protected readonly status = this.orgs.integrationsStatus;
  /**
   * The creator is undefined while the user isn't loaded, or if the app names nobody. Reading
   * `usersMap` here makes the rows update once the user arrives.
   */
  protected readonly apps = computed(() =>
    sortByText(this.orgs.integrations(), 'name', false, 'id').map((app) => ({
      app,
      creator: this.users.usersMap().get(app.createdByUserId ?? '')?.displayName,
    })),
  );

  /**
   * `effect` needs an injection context, which the constructor provides.
   */
  constructor() {
    super();
    effect(() => {
      // An app without a creator yields an empty array, which `flatMap` drops: creators 'u1', null
      // and 'u2' become ['u1', 'u2']. Someone who created two apps is listed twice.
      const creators = this.orgs.integrations().flatMap(({ createdByUserId }) => createdByUserId ?? []);
      // Only the list of apps should trigger this effect. Without `untracked`, signals read inside
      // `loadUsersByIds` would become dependencies too, and loading users could start the effect
      // again.
      untracked(() => this.users.loadUsersByIds(creators));
    });
  }

  protected override initializePageData(): void {
    void this.orgs.loadIntegrations();
  }

  protected open(integrationId: string): void {
    this.navigation.goTo(AdminNavAliases.Integration, { integrationId });
  }

  protected browse(): void {
    void this.dialogs.open(IntegrationCatalogDialogComponent, { width: '600px' });
  }

  /**
   * The dialog's result is the id of the new app, which goes straight to `open`.
   */
  protected create(): void {
    void this.dialogs.open<CreateCustomAppDialogComponent, string>(
      CreateCustomAppDialogComponent,
      { width: '500px' },
      (id) => this.open(id),
    );
  }
}
