import { Component, DestroyRef, inject, signal } from '@angular/core';

import { WindowToken } from '@client/core/environment/window-token';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { AuthWrapperComponent } from '../frame/auth-wrapper.component';

/** The time for storing the session, which the preview build resumes. */
const DELAY_MS = 200;

/** The last page when the main build signs somebody in for a preview build. */
@Component({
  selector: 'halvio-return-to-pr',
  imports: [AuthWrapperComponent, LoaderComponent],
  template: `
    <halvio-auth-wrapper [error]="error()">
      <div class="waiting" role="status">
        <vyn-loader />
        <p>Redirecting to the PR environment...</p>
      </div>
    </halvio-auth-wrapper>
  `,
  styleUrl: '../mailed-returns/waiting.scss',
})
export class ReturnToPrPage {
  protected readonly error = signal('');

  constructor() {
    const auth = inject(StytchAuthService);
    const { prNumber, nextRoute, externalConnectionId } = auth.authContext();
    if (!prNumber || !auth.sessionToken() || !auth.refreshToken()) {
      this.error.set('Something went wrong, please try again.');
      return;
    }
    const route = externalConnectionId
      ? `associate-external-connection/${encodeURIComponent(externalConnectionId)}`
      : nextRoute.replace(/^\/+/, '');
    const address = `${inject(LocationConfigService).getPRLocation(prNumber)}/${route}`;
    const window = inject(WindowToken);
    const timer = setTimeout(() => window.location.assign(address), DELAY_MS);
    inject(DestroyRef).onDestroy(() => clearTimeout(timer));
  }
}
