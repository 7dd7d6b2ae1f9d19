import { Component, computed, inject, signal } from '@angular/core';
import { FormField, FormRoot, email, form, required } from '@angular/forms/signals';
import { RouterLink } from '@angular/router';

import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { TextOf } from '@client/core/utils/text-enum';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { Group_Outline } from '@client/ui-kit/icons/generated/Group_Outline';
import { Mark } from '@client/ui-kit/icons/generated/Mark';
import { Plus } from '@client/ui-kit/icons/generated/Plus';
import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';

import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthSubmitComponent } from '../frame/auth-submit.component';
import { AuthWrapperComponent } from '../frame/auth-wrapper.component';

/** What the sign-up page shows. */
export const SignupViewMode = { Home: 'home', Signup: 'signup' } as const;
export type SignupViewMode = TextOf<typeof SignupViewMode>;

/** Leads newcomers to the org that has invited them, or founds a new one from an e-mail address. */
@Component({
  selector: 'halvio-signup',
  imports: [
    AuthIntroComponent,
    AuthSubmitComponent,
    AuthWrapperComponent,
    ButtonComponent,
    FocusOnShowDirective,
    FormField,
    FormRoot,
    IconComponent,
    InputFieldDirective,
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
  protected readonly icons = { Group_Outline, Mark, Plus };

  protected readonly viewMode = signal<SignupViewMode>(SignupViewMode.Home);
  protected readonly error = signal('');
  protected readonly isSent = signal(false);

  protected readonly emailForm = form(
    signal({ email: '' }),
    (path) => {
      required(path.email);
      email(path.email);
    },
    { submission: { action: () => this.createAccount() } },
  );
  protected readonly address = computed(() => this.emailForm.email().value().trim());

  private async createAccount(): Promise<void> {
    try {
      await this.auth.createAccount(this.address());
      this.isSent.set(true);
    } catch (error) {
      this.error.set((error as Error).message);
    }
  }
}
