import { Component, inject, signal } from '@angular/core';
import { RouterLink } from '@angular/router';

import { isTransientFailure } from '@client/core/http/http-errors';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { Group_Fill } from '@client/ui-kit/icons/generated/Group_Fill';
import { Mark } from '@client/ui-kit/icons/generated/Mark';
import { Plus } from '@client/ui-kit/icons/generated/Plus';
import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';
import { TextOf } from '@common/protocol/text-enum';

import { EmailFormComponent } from '../email-form/email-form.component';
import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthWrapperComponent } from '../frame/auth-wrapper.component';

/** The views of the sign-up page. */
export const SignupViewMode = { Home: 'home', Signup: 'signup' } as const;
export type SignupViewMode = TextOf<typeof SignupViewMode>;

/** Leads newcomers to the org that has invited them, or founds a new one from an e-mail address. */
@Component({
  selector: 'halvio-signup',
  imports: [
    AuthIntroComponent,
    AuthWrapperComponent,
    ButtonComponent,
    EmailFormComponent,
    IconComponent,
    RouterLink,
    SwapAnimateComponent,
    SwapDirective,
  ],
  templateUrl: './signup.page.html',
  styleUrls: ['../frame/auth-view.scss', './signup.page.scss'],
})
export class SignupPage {
  private readonly auth = inject(StytchAuthService);

  protected readonly views = SignupViewMode;
  protected readonly icons = { Group_Fill, Mark, Plus };

  protected readonly viewMode = signal<SignupViewMode>(SignupViewMode.Home);
  protected readonly error = signal('');
  protected readonly isSent = signal(false);

  protected readonly email = signal('');

  protected readonly createAccount = async (email: string) => {
    try {
      await this.auth.createAccount(email);
      this.isSent.set(true);
    } catch (error) {
      const { message, cause } = error as Error;
      if (isTransientFailure(cause)) {
        return `${message}. Please try again.`;
      }
      this.error.set(message);
    }
    return undefined;
  };
}
