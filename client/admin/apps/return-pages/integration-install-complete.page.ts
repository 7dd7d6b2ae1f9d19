/*
 * Shows whether an installation failed or was completed, judged by the `install` query parameter
 * alone.
 */
import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';

import { ReturnMessageComponent } from './return-message.component';

/** The last page of the window in which an admin has installed an app. */
@Component({
  selector: 'halvio-integration-install-complete',
  imports: [ReturnMessageComponent],
  template: `
    @if (hasFailed) {
      <halvio-return-message
        heading="App installation failed"
        text="You can close this window and retry from the app's settings in Halvio."
      />
    } @else {
      <halvio-return-message
        heading="App installation has been completed"
        text="You can now close this window."
      />
    }
  `,
})
export class IntegrationInstallCompletePage {
  /**
   * Taken once from the snapshot. `get` gives null for a missing parameter, so an address without
   * `install` shows the completed message.
   */
  protected readonly hasFailed = inject(ActivatedRoute).snapshot.queryParamMap.get('install') === 'error';
}
