/*
 * Offers a password form next to the addresses of outside providers, and decides which method
 * shows first. The inputs drive it: the allowed methods choose the starting method and the
 * provider entries, while the email address and org id feed both the password call and the
 * addresses. Those addresses share one computed start record, whose return address carries the
 * auth context, so that the browser comes back into the same sign-in. The password path stays in
 * the page: submitting the form calls the auth service, then opens the second factor if one is
 * needed or turns the failure into a text.
 */
import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { FormField, FormRoot, form, required } from '@angular/forms/signals';
import { MatTooltip } from '@angular/material/tooltip';
import { Router, RouterLink } from '@angular/router';

import { environment } from '@client/core/environment/environment';
import { isHttpErrorResponse, isTransientFailure } from '@client/core/http/http-errors';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { AuthLockedOutError } from '@client/core/session/auth-errors';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { Brand_Google } from '@client/ui-kit/icons/generated/Brand_Google';
import { Brand_Microsoft } from '@client/ui-kit/icons/generated/Brand_Microsoft';
import { Mark } from '@client/ui-kit/icons/generated/Mark';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';

import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthSubmitComponent } from '../frame/auth-submit.component';
import { BegunSignIn } from '../handed-over-sign-in/begun-sign-in';
import { LoginMethods, firstLoginMethod } from './login-methods';
import {
  SignInStart,
  SsoConnection,
  oauthStartAddress,
  returnAddress,
  ssoStartAddress,
} from './start-addresses';

/** Signs a known address in to one org, with any method that the org allows. */
@Component({
  selector: 'halvio-member-login',
  imports: [
    AuthIntroComponent,
    AuthSubmitComponent,
    ButtonComponent,
    FocusOnShowDirective,
    FormField,
    FormRoot,
    InputFieldDirective,
    MatTooltip,
    RouterLink,
    TooltipIfClippedDirective,
  ],
  templateUrl: './member-login.component.html',
  styleUrls: ['../frame/auth-view.scss', './member-login.component.scss'],
})
export class MemberLoginComponent {
  /** The vendor's names: "password", "google_oauth", "microsoft_oauth", "sso". */
  readonly allowedAuthMethods = input.required<readonly string[]>();
  /**
   * The connections below come from this list only while "sso" is among the allowed methods, so a
   * filled list alone offers nothing.
   */
  readonly ssoActiveConnections = input.required<readonly SsoConnection[]>();
  readonly emailAddress = input.required<string>();
  /** The authentication vendor's org id. */
  readonly organizationId = input.required<string>();

  private readonly auth = inject(StytchAuthService);
  private readonly router = inject(Router);
  private readonly location = inject(LocationConfigService);
  private readonly publicToken = inject(environment).stytchPublicToken;

  protected readonly methods = LoginMethods;
  protected readonly markAsBegun = BegunSignIn.mark;
  protected readonly icons = { Mark };

  /**
   * Can be written when the person picks another method, but a new allowedAuthMethods array
   * recomputes it and drops that choice, even if the array has the same content.
   */
  protected readonly method = linkedSignal(() => firstLoginMethod(this.allowedAuthMethods()));
  protected readonly error = signal('');
  /** True after a successful sign-in, when the page is about to be left. */
  private readonly isSignedIn = signal(false);

  /**
   * An empty password keeps the form invalid, so the action doesn't run. The action returns the
   * promise of signIn(), which keeps submitting() true until the call has settled.
   */
  protected readonly passwordForm = form(signal({ password: '' }), ({ password }) => required(password), {
    submission: { action: () => this.signIn() },
  });
  /**
   * submitting() ends together with signIn(), which without a second factor is right after the
   * login. isSignedIn stays true from then on, so the form can't be sent again while the page is
   * still there.
   */
  protected readonly isBusy = computed(() => this.passwordForm().submitting() || this.isSignedIn());

  private readonly start = computed((): SignInStart => ({
    vendorBase: this.location.stytchBaseApiUrl,
    publicToken: this.publicToken,
    returnAddress: returnAddress(
      this.location.oauthAuthRedirectBase,
      this.auth.authContext(),
      this.emailAddress(),
    ),
  }));

  /**
   * The order is that of this list, not of the org's methods. With ["password", "google_oauth"]
   * only the Google entry remains, because "microsoft_oauth" isn't included.
   */
  protected readonly providers = computed(() =>
    (
      [
        ['google', 'Google', Brand_Google],
        ['microsoft', 'Microsoft', Brand_Microsoft],
      ] as const
    )
      .filter(([provider]) => this.allowedAuthMethods().includes(`${provider}_oauth`))
      .map(([provider, name, icon]) => ({
        name,
        icon,
        url: oauthStartAddress(provider, this.start(), this.emailAddress(), this.organizationId()),
      })),
  );

  protected readonly connections = computed(() =>
    (this.allowedAuthMethods().includes('sso') ? this.ssoActiveConnections() : []).map((connection) => {
      // The two answers of the service spell the keys differently, and the `in` test tells them
      // apart: { connection_id: "c1", display_name: "Okta" } takes the second branch and gives
      // ["c1", "Okta"].
      const [id, name] =
        'connectionId' in connection
          ? [connection.connectionId, connection.displayName]
          : [connection.connection_id, connection.display_name];
      // Unlike the OAuth address, this one names neither the org nor a login hint. The email still
      // travels inside the return address, as requested_email.
      return { name, icon: Mark, url: ssoStartAddress(id, this.start()) };
    }),
  );

  private async signIn(): Promise<void> {
    const { password } = this.passwordForm().value();
    try {
      const needsSecondFactor = await this.auth.passwordLogin(
        this.emailAddress(),
        password,
        this.organizationId(),
      );
      this.isSignedIn.set(true);
      // Navigates only for the second factor; after a complete login this method leaves the page
      // where it is.
      if (needsSecondFactor) {
        await this.router.navigateByUrl('/mfa-auth');
      }
    } catch (error) {
      this.error.set(messageOf(error));
    }
  }
}

/**
 * The text for a failure. It blames the password only if the service has refused it, not when the service is
 * in trouble.
 */
function messageOf(error: unknown): string {
  // Comes first, so that a lockout shows its own message whatever its cause is.
  if (error instanceof AuthLockedOutError) {
    return error.message;
  }
  // Looks at the cause, not at the error itself. An error without an HTTP response as its cause,
  // or with one that counts as transient, gets the general text.
  const refusal =
    error instanceof Error && isHttpErrorResponse(error.cause) && !isTransientFailure(error.cause);
  return refusal ? 'Invalid Password' : 'Something went wrong, please try again.';
}
