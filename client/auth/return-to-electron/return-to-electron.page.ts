import { Component, computed, inject } from '@angular/core';

import { TRUSTED_LOGINS_KEY } from '@client/core/api/trusted-api';
import { withQuery } from '@client/core/sign-in/return-addresses';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { Mail_Duotone } from '@client/ui-kit/icons/generated/Mail_Duotone';

import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthWrapperComponent } from '../frame/auth-wrapper.component';

/**
 * The last page in the browser when somebody signs in for the desktop app. Its link hands the session over.
 */
@Component({
  selector: 'halvio-return-to-electron',
  imports: [AuthIntroComponent, AuthWrapperComponent, ButtonComponent, FocusOnShowDirective],
  template: `
    <halvio-auth-wrapper [error]="link() ? undefined : 'Something went wrong, please try again.'">
      <div class="view">
        <halvio-auth-intro heading="Head over to the Halvio desktop app." [sideIcon]="mailIcon" />
        <a
          class="vyn-button vyn-primary large-button"
          target="_blank"
          rel="noopener"
          vynFocusOnShow
          [href]="link()"
          >Open Desktop App</a
        >
      </div>
    </halvio-auth-wrapper>
  `,
  styleUrl: '../frame/auth-view.scss',
})
export class ReturnToElectronPage {
  private readonly auth = inject(StytchAuthService);
  protected readonly mailIcon = Mail_Duotone;

  protected readonly link = computed(() => {
    const sessionToken = this.auth.sessionToken();
    const refreshToken = this.auth.refreshToken();
    const trustedLogins = BrowserStorageService.getLocalStorageItem(TRUSTED_LOGINS_KEY);
    return sessionToken && refreshToken && trustedLogins
      ? withQuery(`${this.auth.authContext().electronProtocol}://authenticate`, {
          stytch_token: sessionToken,
          refresh_token: refreshToken,
          trusted_logins: trustedLogins,
        })
      : undefined;
  });
}
