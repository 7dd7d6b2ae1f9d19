import { Component, computed, effect, inject, input, linkedSignal, signal, untracked } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { BasePageComponent } from '@client/core/facade/base-page.component';
import { AdminNavigation } from '@client/orgs/admin/admin-navigation';
import { AdminNavAliases } from '@client/orgs/admin/admin-pages';
import { DetailPageComponent, DetailSection } from '@client/orgs/admin/detail-page.component';
import { IntegrationIconComponent } from '@client/orgs/identity-avatar/integration-icon.component';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { Link, Settings_Filled } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';

import { AppStatusComponent } from '../app-status.component';
import { WebhookListComponent } from '../webhooks/webhook-list.component';
import { IntegrationSettingsComponent } from './integration-settings.component';

export const IntegrationNavAliases = { Details: 'details', Webhooks: 'webhooks' } as const;

const DETAILS: DetailSection = {
  alias: IntegrationNavAliases.Details,
  label: 'Details',
  icon: Settings_Filled,
};
const WEBHOOKS: DetailSection = { alias: IntegrationNavAliases.Webhooks, label: 'Webhooks', icon: Link };

/** The page of one app. */
@Component({
  selector: 'halvio-integration-details',
  imports: [
    AppStatusComponent,
    DetailPageComponent,
    IntegrationIconComponent,
    IntegrationSettingsComponent,
    MatTooltip,
    TooltipIfClippedDirective,
    WebhookListComponent,
  ],
  templateUrl: './integration-details.component.html',
  styleUrl: './integration-details.component.scss',
})
export class IntegrationDetailsComponent extends BasePageComponent {
  readonly integrationId = input<string>();
  /** Pixels up to the window's edge, where scroll bars stand. */
  readonly rightSideBuffer = input.required<number>();

  private readonly orgs = inject(OrgsFacade);
  private readonly users = inject(UsersFacade);
  private readonly navigation = inject(AdminNavigation);
  protected readonly IntegrationNavAliases = IntegrationNavAliases;

  protected readonly status = this.orgs.integrationsStatus;
  protected readonly integration = computed(() =>
    this.orgs.integrationsMap().get(this.integrationId() ?? ''),
  );
  private readonly isInitialized = linkedSignal<boolean, boolean>({
    source: () => this.integration() !== undefined,
    computation: (isThere, previous) => isThere || previous?.value === true,
  });
  protected readonly creator = computed(
    () => this.users.usersMap().get(this.integration()?.createdByUserId ?? '')?.displayName,
  );
  protected readonly sections = computed(() =>
    this.integration()?.type === 'IncomingWebhook' ? [DETAILS, WEBHOOKS] : [DETAILS],
  );
  protected readonly section = signal<string>(IntegrationNavAliases.Details);

  constructor() {
    super();
    effect(() => {
      // Somebody has removed the app.
      if (this.isInitialized() && !this.integration()) {
        untracked(() => this.goBack());
      }
    });
    effect(() => {
      const app = this.integration();
      untracked(() => app?.createdByUserId && this.users.loadUsersByIds([app.createdByUserId]));
    });
  }

  protected override initializePageData(): void {
    void this.load();
  }

  protected goBack(): void {
    this.navigation.goTo(AdminNavAliases.Integrations);
  }

  private async load(): Promise<void> {
    await this.orgs.loadIntegrations();
    const app = this.integration();
    // Reads the app again, since events don't tell how many people have connected their account.
    if (app?.type === 'OAuthApp') {
      await this.orgs.refreshIntegration(app.id).catch(() => undefined);
    }
  }
}
