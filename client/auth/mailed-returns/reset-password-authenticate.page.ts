import { Location } from '@angular/common';
import { Component, computed, inject, signal } from '@angular/core';
import { FormField, FormRoot, form } from '@angular/forms/signals';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';

import { isTransientFailure } from '@client/core/http/http-errors';
import { PasswordStrengthResult } from '@client/core/sign-in/password-strength';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';

import { AUTHENTICATION_FAILED } from '../authentication-failed';
import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthSubmitComponent } from '../frame/auth-submit.component';
import { AuthWrapperComponent } from '../frame/auth-wrapper.component';
import { SignInByLinkComponent } from '../handed-over-sign-in/sign-in-by-link.component';
import { SignInByLink, hideFromAddress } from '../handed-over-sign-in/sign-in-by-link';
import { PasswordCheck } from '../new-password/password-check';
import { PasswordErrorsComponent } from '../new-password/password-errors.component';
import { returnContext } from './return-context';

interface NewPassword {
  readonly password: string;
  readonly confirmPassword: string;
}

/** The page behind the link of a reset mail. It takes the new password and signs in with it. */
@Component({
  selector: 'halvio-reset-password-authenticate',
  imports: [
    AuthIntroComponent,
    AuthSubmitComponent,
    AuthWrapperComponent,
    FocusOnShowDirective,
    FormField,
    FormRoot,
    InputFieldDirective,
    PasswordErrorsComponent,
    RouterLink,
    SignInByLinkComponent,
  ],
  template: `
    <halvio-auth-wrapper [error]="error()">
      @if (signIn.isAsking()) {
        <halvio-sign-in-by-link [signIn]="signIn" />
      } @else {
        <div class="view">
          <halvio-auth-intro heading="Reset password"
            >Almost done. Enter your new password and you will be all set.</halvio-auth-intro
          >
          <form [formRoot]="passwordForm">
            <div>
              <input
                class="large-field"
                type="password"
                label="New password"
                placeholder="New password"
                autocomplete="new-password"
                vynFocusOnShow
                [formField]="passwordForm.password"
              />
            </div>
            <div>
              <input
                class="large-field"
                type="password"
                label="Confirm new password"
                placeholder="Confirm new password"
                autocomplete="new-password"
                [formField]="passwordForm.confirmPassword"
              />
              <p class="input-error" role="alert">{{ failure() }}</p>
            </div>
            <halvio-password-errors [errors]="check.errors()" />
            <halvio-auth-submit [isInvalid]="!check.isValid()" [isBusy]="isBusy()"
              >Reset Password</halvio-auth-submit
            >
          </form>
          <p class="hint"><a class="vyn-link" routerLink="/login">Back to log in</a></p>
        </div>
      }
    </halvio-auth-wrapper>
  `,
  styleUrl: '../frame/auth-view.scss',
})
export class ResetPasswordAuthenticatePage {
  private readonly auth = inject(StytchAuthService);
  private readonly router = inject(Router);
  private readonly query = inject(ActivatedRoute).snapshot.queryParamMap;
  private readonly token = this.query.get('token');

  protected readonly signIn = new SignInByLink();
  protected readonly error = signal(this.token ? '' : 'Invalid token - please try again');
  /** The text of a failure, shown in the form, which stays for another try. */
  protected readonly failure = signal('');
  /** True after the reset, when the page is about to be left. */
  private readonly isSignedIn = signal(false);

  private readonly entry = signal<NewPassword>({ password: '', confirmPassword: '' });
  protected readonly check = new PasswordCheck(this.entry, (entry) => this.judge(entry));
  protected readonly passwordForm = form(this.entry, {
    submission: { action: () => this.resetPassword() },
  });
  protected readonly isBusy = computed(
    () => this.passwordForm().submitting() || this.check.isLate() || this.isSignedIn(),
  );

  constructor() {
    this.auth.registerAuthContext(returnContext(this.query));
    hideFromAddress(inject(Location), 'token');
    if (this.token) {
      void this.signIn.agreed();
    }
  }

  private async judge({ password, confirmPassword }: NewPassword): Promise<PasswordStrengthResult> {
    const areEqual = password === confirmPassword;
    const label = areEqual ? 'Password and confirm password are required' : 'Passwords do not match';
    const own = areEqual && password ? [] : [{ label }];
    if (!password) {
      return { validPassword: false, passwordErrors: own };
    }
    const { validPassword, passwordErrors } = await this.auth.checkPasswordStrength(password, areEqual);
    return { validPassword: validPassword && areEqual, passwordErrors: [...own, ...passwordErrors] };
  }

  private async resetPassword(): Promise<void> {
    if (!this.token || !(await this.check.approves())) {
      return;
    }
    this.failure.set('');
    try {
      const needsSecondFactor = await this.auth.resetPasswordByEmail(this.token, this.entry().password);
      this.isSignedIn.set(true);
      if (needsSecondFactor) {
        await this.router.navigateByUrl('/mfa-auth');
      }
    } catch (error) {
      const { message, cause } = error as Error;
      // The link still works if the service was only out of reach.
      (isTransientFailure(cause) ? this.failure : this.error).set(message || AUTHENTICATION_FAILED);
    }
  }
}
