import { Component, inject, signal } from '@angular/core';
import { ActivatedRoute, RouterLink } from '@angular/router';

import { isHttpErrorResponse, isTransientFailure } from '@client/core/http/http-errors';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';

import { EmailFormComponent } from '../email-form/email-form.component';
import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthWrapperComponent } from '../frame/auth-wrapper.component';

const FAILED = 'There was an error sending your link. Please try again.';
const NO_ORG =
  'Please log in to your organization first. Under its password field you can ask for a new password.';

/** Sends a link with which people can choose a new password for one of their orgs. */
@Component({
  selector: 'halvio-reset-password-start',
  imports: [AuthIntroComponent, AuthWrapperComponent, EmailFormComponent, RouterLink],
  template: `
    <halvio-auth-wrapper [email]="email()" [error]="error()" [resetPasswordEmailSent]="emailSent()">
      <div class="view">
        <halvio-auth-intro heading="Forgot password?"
          >Enter your email and we will send you a link to reset your password.</halvio-auth-intro
        >
        <halvio-email-form [(email)]="email" [action]="startResetPassword">Reset Password</halvio-email-form>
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
  protected readonly email = signal(this.query.get('email') ?? '');

  protected readonly startResetPassword = async (email: string) => {
    if (!this.stytchOrgId) {
      this.error.set(NO_ORG);
      return undefined;
    }
    try {
      const answer = await this.auth.resetPasswordStart(this.stytchOrgId, email);
      this.emailSent.set(answer.status_code === 200);
      return answer.status_code === 200 ? undefined : FAILED;
    } catch (error) {
      if (isTransientFailure(error)) {
        return FAILED;
      }
      this.error.set((isHttpErrorResponse(error) && error.error?.error_message) || FAILED);
      return undefined;
    }
  };
}
