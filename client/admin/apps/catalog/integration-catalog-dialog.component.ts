import { Component, inject, signal } from '@angular/core';
import { MatDialogRef } from '@angular/material/dialog';

import { moveFocus } from '@client/core/utils/web/move-focus';
import { OauthFlowService } from '@client/core/window/oauth-flow.service';
import { IntegrationIconComponent } from '@client/orgs/identity-avatar/integration-icon.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';
import { IntegrationCatalogEntry } from '@common/protocol/integration-records';

import { TokenDialogs } from '../credentials/token-dialogs';
import { AppsFacade } from '../state/apps.facade';

/** The apps that the org can add. */
@Component({
  selector: 'halvio-integration-catalog-dialog',
  imports: [ButtonComponent, DialogComponent, IntegrationIconComponent, LoadStateComponent],
  templateUrl: './integration-catalog-dialog.component.html',
  styleUrl: './integration-catalog-dialog.component.scss',
})
export class IntegrationCatalogDialogComponent {
  protected readonly apps = inject(AppsFacade);
  private readonly dialog = inject<MatDialogRef<unknown>>(MatDialogRef);
  private readonly credentials = inject(TokenDialogs);
  private readonly oauth = inject(OauthFlowService);

  /** The entry that is being added. */
  protected readonly enablingId = signal<string | undefined>(undefined);

  constructor() {
    void this.apps.loadIntegrationCatalog();
  }

  /** Adds the app. Afterwards its row takes the focus, because the button is gone. */
  protected async enable(entry: IntegrationCatalogEntry, row: HTMLElement): Promise<void> {
    if (this.enablingId()) {
      return;
    }
    this.enablingId.set(entry.id);
    try {
      await this.add(entry, () => moveFocus(row));
    } catch {
      // A toast has told why, and the entry can be tried again.
    } finally {
      this.enablingId.set(undefined);
    }
  }

  private async add({ id, type }: IntegrationCatalogEntry, goOn: () => void): Promise<void> {
    switch (type) {
      case 'OAuthApp': {
        const { installUrl } = await this.apps.enableOAuthAppIntegration(id);
        this.dialog.close();
        return this.oauth.navigateTo(installUrl);
      }
      case 'IncomingWebhook': {
        this.credentials.show(await this.apps.enableWebhookIntegration(id), goOn);
        return;
      }
      default:
        await this.apps.enableIntegration(id);
        goOn();
    }
  }
}
