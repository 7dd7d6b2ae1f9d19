import { Component, computed, inject, signal } from '@angular/core';
import { FormField, FormRoot, email, form, required } from '@angular/forms/signals';
import { ActivatedRoute, RouterLink } from '@angular/router';

import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';

import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthSubmitComponent } from '../frame/auth-submit.component';
import { AuthWrapperComponent } from '../frame/auth-wrapper.component';

const FAILED = 'There was an error sending your link. Please try again.';
const NO_ORG =
  'Please log in to your organization first. Under its password field you can ask for a new password.';

/** Sends a link with which people can choose a new password for one of their orgs. */
@Component({
  selector: 'halvio-reset-password-start',
  imports: [
    AuthIntroComponent,
    AuthSubmitComponent,
    AuthWrapperComponent,
    FocusOnShowDirective,
    FormField,
    FormRoot,
    InputFieldDirective,
    RouterLink,
  ],
  template: `
    <halvio-auth-wrapper [email]="address()" [error]="error()" [resetPasswordEmailSent]="emailSent()">
      <div class="view">
        <halvio-auth-intro heading="Forgot password?"
          >Enter your email and we will send you a link to reset your password.</halvio-auth-intro
        >
        <form [formRoot]="emailForm">
          <div>
            <input
              class="large-field"
              type="text"
              label="Email address"
              placeholder="name@example.com"
              inputmode="email"
              autocomplete="username"
              autocapitalize="none"
              spellcheck="false"
              vynFocusOnShow
              [formField]="emailForm.email"
            />
          </div>
          <halvio-auth-submit [isInvalid]="emailForm().invalid()" [isBusy]="emailForm().submitting()"
            >Reset Password</halvio-auth-submit
          >
        </form>
        <p class="hint"><a class="vyn-link" routerLink="/login">Back to log in</a></p>
      </div>
    </halvio-auth-wrapper>
  `,
  styleUrl: '../frame/auth-view.scss',
})
export class ResetPasswordStartPage {
  private readonly auth = inject(StytchAuthService);
  private readonly query = inject(ActivatedRoute).snapshot.queryParamMap;
  private readonly stytchOrgId = this.query.get('stytch_org_id');

  protected readonly error = signal('');
  protected readonly emailSent = signal(false);
  protected readonly emailForm = form(
    signal({ email: this.query.get('email') ?? '' }),
    (path) => {
      required(path.email);
      email(path.email);
    },
    { submission: { action: () => this.startResetPassword() } },
  );
  protected readonly address = computed(() => this.emailForm.email().value().trim());

  private async startResetPassword(): Promise<void> {
    if (!this.stytchOrgId) {
      this.error.set(NO_ORG);
      return;
    }
    try {
      const answer = await this.auth.resetPasswordStart(this.stytchOrgId, this.address());
      this.emailSent.set(answer.status_code === 200);
    } catch (error) {
      this.error.set((isHttpErrorResponse(error) && error.error?.error_message) || FAILED);
    }
  }
}
