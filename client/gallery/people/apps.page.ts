import { Component, inject } from '@angular/core';

import { OauthFlowService } from '@client/core/window/oauth-flow.service';
import { IntegrationIconComponent } from '@client/orgs/identity-avatar/integration-icon.component';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';

/** The apps of the signed-in org, and the way to a page outside the client. */
@Component({
  selector: 'gallery-apps',
  imports: [ButtonComponent, IntegrationIconComponent],
  template: `
    <main>
      <h1>Apps</h1>
      @for (app of orgs.integrations(); track app.id) {
        <div class="row">
          <halvio-integration-icon [integration]="app" />
          {{ app.name }}
        </div>
      }
      <button class="vyn-button vyn-secondary" (click)="windows.navigateTo(outbox)">Open the outbox</button>
    </main>
  `,
  styleUrl: '../gallery-page.scss',
})
export class AppsPage {
  protected readonly orgs = inject(OrgsFacade);
  protected readonly windows = inject(OauthFlowService);
  protected readonly outbox = new URL('/outbox', location.href).href;
}
