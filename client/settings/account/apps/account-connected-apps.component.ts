import { DatePipe } from '@angular/common';
import { Component, DestroyRef, LOCALE_ID, computed, inject, signal } from '@angular/core';

import { OauthFlowService } from '@client/core/window/oauth-flow.service';
import { IntegrationIconComponent } from '@client/orgs/identity-avatar/integration-icon.component';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { SlashCommand_Fill } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { IntegrationConnection, IntegrationConnections } from '@common/protocol/integration-records';

/** The page of the account settings on which people link their own accounts with the apps of the org. */
@Component({
  selector: 'halvio-account-connected-apps',
  imports: [ButtonComponent, IntegrationIconComponent, LoadStateComponent],
  templateUrl: './account-connected-apps.component.html',
  styleUrl: './account-connected-apps.component.scss',
})
export class AccountConnectedAppsComponent {
  private readonly orgs = inject(OrgsFacade);
  private readonly flow = inject(OauthFlowService);
  private readonly dialogs = inject(DialogService);
  private readonly date = new DatePipe(inject(LOCALE_ID));

  protected readonly icons = { SlashCommand_Fill };
  protected readonly status = this.orgs.myIntegrationConnectionsStatus;
  protected readonly apps = computed(() =>
    this.orgs.myIntegrationConnections().map((app) => ({
      ...app,
      connections: app.connections
        .filter(({ status }) => status === 'Active')
        .map((connection) => ({ ...connection, label: this.labelOf(connection) })),
    })),
  );
  /** The app whose account is being linked or removed; only one at a time. */
  protected readonly busyIntegrationId = signal<string | undefined>(undefined);

  constructor() {
    void this.orgs.watchMyIntegrationConnections();
    inject(DestroyRef).onDestroy(() => this.orgs.unwatchMyIntegrationConnections());
  }

  protected load(): void {
    void this.orgs.loadMyIntegrationConnections(true);
  }

  /** Opens the page of the app, on which the person allows the connection. The list follows by itself. */
  protected connect({ integrationId }: IntegrationConnections): Promise<void> {
    return this.run(integrationId, async () =>
      this.flow.navigateTo(await this.orgs.connectIntegration(integrationId)),
    );
  }

  protected disconnect(
    { integrationId, name }: IntegrationConnections,
    { connectionId, externalAccountLabel }: IntegrationConnection,
  ): void {
    const account = externalAccountLabel ? ` (${externalAccountLabel})` : '';
    void this.dialogs.confirm(
      {
        title: 'Disconnect App',
        message: `Are you sure you want to disconnect ${name}${account}? The app will lose access to that account and will stop messaging you.`,
        dangerButton: 'Disconnect',
      },
      () => void this.run(integrationId, () => this.orgs.disconnectIntegration(integrationId, connectionId)),
    );
  }

  private labelOf({ externalAccountLabel, connectedAt }: IntegrationConnection): string {
    const account = externalAccountLabel ? ` as ${externalAccountLabel}` : '';
    return `Connected${account} on ${this.date.transform(connectedAt, 'mediumDate')}`;
  }

  /** A toast tells of a failure. */
  private async run(integrationId: string, act: () => Promise<void>): Promise<void> {
    if (!this.busyIntegrationId()) {
      this.busyIntegrationId.set(integrationId);
      await act().catch(() => undefined);
      this.busyIntegrationId.set(undefined);
    }
  }
}
