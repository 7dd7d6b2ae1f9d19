/*
 * Exchanges the token in the address for a session as soon as the page opens. The constructor
 * registers the context from the query, takes the token out of the address and starts the
 * exchange. That may first wait for the person's agreement, so the template shows either the
 * question or a waiting text. Failures of the exchange show in the wrapper.
 */
import { Location } from '@angular/common';
import { Component, inject, signal } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';

import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { Mark } from '@client/ui-kit/icons/generated/Mark';
import { IconComponent } from '@client/ui-kit/icons/icon.component';

import { AuthWrapperComponent } from '../frame/auth-wrapper.component';
import { BegunSignIn } from '../handed-over-sign-in/begun-sign-in';
import { SignInByLinkComponent } from '../handed-over-sign-in/sign-in-by-link.component';
import { SignInByLink, hideFromAddress } from '../handed-over-sign-in/sign-in-by-link';
import { returnContext } from '../mailed-returns/return-context';

/** The page to which the browser comes back from another provider, with a token that becomes the session. */
@Component({
  selector: 'halvio-oauth-authentication',
  imports: [AuthWrapperComponent, IconComponent, SignInByLinkComponent],
  template: `
    <halvio-auth-wrapper [error]="error()">
      @if (signIn.isAsking()) {
        <halvio-sign-in-by-link [signIn]="signIn" />
      } @else {
        <div class="waiting" role="status">
          <vyn-icon class="color-zib-theme" [icon]="icons.Mark" />
          <p>Authenticating...</p>
        </div>
      }
    </halvio-auth-wrapper>
  `,
  styleUrl: '../mailed-returns/waiting.scss',
})
export class OauthAuthenticationPage {
  private readonly auth = inject(StytchAuthService);
  private readonly router = inject(Router);
  /**
   * A snapshot, so the token can still be read here after it has been removed from the address.
   */
  private readonly query = inject(ActivatedRoute).snapshot.queryParamMap;

  protected readonly icons = { Mark };
  protected readonly signIn = new SignInByLink();
  protected readonly error = signal('');

  constructor() {
    // Comes before the exchange, so that the service already holds the context of this sign-in
    // when it gets the token.
    this.auth.registerAuthContext(returnContext(this.query));
    hideFromAddress(inject(Location), 'token');
    const token = this.query.get('token');
    if (token) {
      void this.authenticate(token);
    } else {
      // The page was loaded again, after its token had been used.
      this.signIn.refuse();
    }
  }

  private async authenticate(token: string): Promise<void> {
    // The token doesn't go to the service until this has resolved.
    await this.signIn.agreed(BegunSignIn.take());
    // returnAddress() put requested_email into the address when the sign-in began. Only the OAuth
    // call takes it, and a missing one is passed as undefined because get() gives null.
    try {
      // The type decides and not the path: both kinds may come back to either address.
      const needsSecondFactor =
        this.query.get('stytch_token_type') === 'sso'
          ? await this.auth.ssoAuthenticate(token)
          : await this.auth.oauthAuthenticate(token, this.query.get('requested_email') ?? undefined);
      if (needsSecondFactor) {
        await this.router.navigateByUrl('/mfa-auth');
      }
    } catch (error) {
      this.error.set((error as Error).message || 'There was an error authenticating.');
    }
  }
}
