import { Component, computed, inject, input, output } from '@angular/core';
import { RouterLink } from '@angular/router';

import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { environment } from '@client/core/environment/environment';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { Arrow_Left } from '@client/ui-kit/icons/generated/Arrow_Left';
import { Warning_Duotone } from '@client/ui-kit/icons/generated/Warning_Duotone';

import { AuthIntroComponent } from './auth-intro.component';
import { EmailSentViewComponent } from './email-sent-view.component';
import { WizardStepsComponent } from './wizard-steps.component';
import { WordMarkComponent } from './word-mark.component';

/**
 * The frame of every sign-in and onboarding page: one column under the product's name. Through inputs a page
 * reports a failure or a sent mail, which the frame shows in place of the page's content.
 */
@Component({
  selector: 'halvio-auth-wrapper',
  imports: [
    AuthIntroComponent,
    ButtonComponent,
    EmailSentViewComponent,
    FocusOnShowDirective,
    RouterLink,
    WizardStepsComponent,
    WordMarkComponent,
  ],
  templateUrl: './auth-wrapper.component.html',
  styleUrls: ['./auth-view.scss', './auth-wrapper.component.scss'],
})
export class AuthWrapperComponent {
  readonly mediumContainer = input(false);
  readonly wideContainer = input(false);
  readonly superWideContainer = input(false);
  readonly fillContentHeight = input(false);

  readonly error = input<string>();
  readonly magicLinkEmailSent = input(false);
  readonly resetPasswordEmailSent = input(false);
  /** The e-mail address that somebody has entered. */
  readonly email = input<string>();
  readonly wizardStepCount = input<number>();
  /** The number of the wizard's step, counted from 0. */
  readonly wizardStep = input<number>();
  /** Makes "Re-enter your address" only emit, without leaving the page. */
  readonly overrideReEnterEmailLink = input(false);

  /** Emitted when the person wants to start again. */
  readonly returnToLogin = output();

  protected readonly isDesktop = inject(ElectronServiceBus).isElectronApp;
  protected readonly publicSite = inject(environment).uri.publicSite;
  protected readonly icons = { Arrow_Left, Warning_Duotone };

  protected readonly emailMessage = computed(() => {
    if (!this.magicLinkEmailSent() && !this.resetPasswordEmailSent()) {
      return undefined;
    }
    const kind = this.magicLinkEmailSent() ? 'An' : 'A password reset';
    return `${kind} email has been sent with a link to verify you own this account. If you don't receive the email, please contact`;
  });

  protected readonly width = computed(() => {
    if (this.superWideContainer() && !this.error() && !this.emailMessage()) {
      return 'super-wide';
    }
    return this.wideContainer() ? 'wide' : this.mediumContainer() ? 'medium' : '';
  });
}
