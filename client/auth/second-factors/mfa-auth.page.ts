import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { FormControl, ReactiveFormsModule, Validators } from '@angular/forms';
import { Router } from '@angular/router';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { settledSession } from '@client/core/auth/settled-session';
import { StytchAuthService } from '@client/core/sign-in/stytch-auth.service';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { PhoneNumberInputComponent } from '@client/ui-kit/phone/phone-number-input.component';
import { TotpRegistration } from '@common/protocol/auth-records';

import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthSubmitComponent } from '../frame/auth-submit.component';
import { AuthWrapperComponent } from '../frame/auth-wrapper.component';
import { FactorView, factorChoice } from './factor-choice';
import { FactorFormComponent } from './factor-form.component';
import { FactorTilesComponent } from './factor-tiles.component';
import { MfaViewMode } from './mfa-view-mode';

const SET_UP_VIEWS = { SMS: 'RegisterSMSNumber', TOTP: 'RegisterTOTP', FIDO2: 'RegisterFIDO2' } as const;
const CHOICES: readonly MfaViewMode[] = [
  'Loading',
  'RegisterMFA',
  'SelectMfaMethod',
  'MFARegistrationComplete',
];

/**
 * Asks for the second factor of a sign-in. Whoever has none that the org allows sets one up here. The page is
 * left when the sign-in completes.
 */
@Component({
  selector: 'halvio-mfa-auth',
  imports: [
    AuthIntroComponent,
    AuthSubmitComponent,
    AuthWrapperComponent,
    ButtonComponent,
    FactorFormComponent,
    FactorTilesComponent,
    FocusOnShowDirective,
    LoaderComponent,
    PhoneNumberInputComponent,
    ReactiveFormsModule,
  ],
  templateUrl: './mfa-auth.page.html',
  styleUrls: ['../frame/auth-view.scss', './mfa-auth.page.scss'],
})
export class MfaAuthPage {
  private readonly auth = inject(AuthFacade);
  private readonly router = inject(Router);
  private readonly destroyRef = inject(DestroyRef);
  private readonly config = inject(StytchAuthService).mfaConfig;

  protected readonly views = MfaViewMode;
  protected readonly view = signal<MfaViewMode>(MfaViewMode.Loading);
  protected readonly choice = signal(factorChoice({}));
  protected readonly error = signal('');

  /** Whether the service works on a request that has no form of its own. */
  protected readonly isBusy = signal(false);
  protected readonly wasCodeSent = signal(false);
  protected readonly phoneNumber = new FormControl('', {
    nonNullable: true,
    validators: Validators.required,
  });
  private readonly newNumber = signal('');
  protected readonly lastDigits = computed(() =>
    (this.newNumber() || (this.config()?.member_mfa_options?.mfa_phone_number ?? '')).slice(-4),
  );

  protected readonly registration = signal<TotpRegistration | undefined>(undefined);
  protected readonly hasTotpError = signal(false);
  private isRegisteringTotp = false;
  protected readonly isUsingKey = signal(false);
  protected readonly hasFido2Error = signal(false);

  protected readonly canChooseAnother = computed(() => {
    const { configured, enabled, isEnrolling } = this.choice();
    const isMethod = !CHOICES.includes(this.view());
    return isMethod && (configured.length > 1 || (isEnrolling && enabled.length > 1));
  });

  constructor() {
    void this.enter(settledSession());
  }

  protected choose(method: FactorView): void {
    this.show(this.choice().isEnrolling ? SET_UP_VIEWS[method] : method);
  }

  protected chooseAnother(): void {
    this.show(this.choice().isEnrolling ? MfaViewMode.RegisterMFA : MfaViewMode.SelectMFAMethod);
  }

  protected show(view: MfaViewMode): void {
    this.view.set(view);
    if (view === MfaViewMode.RegisterTOTP) {
      void this.registerTotp();
    } else if (view === MfaViewMode.FIDO2) {
      this.hasFido2Error.set(false);
      const timer = setTimeout(() => void this.useKey());
      this.destroyRef.onDestroy(() => clearTimeout(timer));
    }
  }

  protected async sendCode(newNumber = ''): Promise<void> {
    const phoneNumber = newNumber || this.config()?.member_mfa_options?.mfa_phone_number;
    if (!phoneNumber || this.isBusy()) {
      return;
    }
    this.isBusy.set(true);
    const wasSent = await succeeds(this.auth.sendPhoneVerificationCode(phoneNumber, true));
    this.isBusy.set(false);
    if (wasSent) {
      this.newNumber.set(newNumber);
      this.wasCodeSent.set(true);
      this.view.set(MfaViewMode.SMS);
    }
  }

  protected sendToNewNumber(event: Event): void {
    event.preventDefault();
    if (this.phoneNumber.valid) {
      // The field only formats the number once its rules are loaded.
      void this.sendCode(this.phoneNumber.value.replace(/[^+\d]/g, ''));
    }
  }

  protected readonly checkSmsCode = (code: string) =>
    this.accepted(this.auth.verifyPhoneNumber(code, true, this.choice().isEnrolling));

  protected readonly checkAppCode = (code: string) =>
    this.accepted(this.auth.authenticateTotp(code, true, this.choice().isEnrolling));

  protected readonly createKey = (name: string) =>
    this.accepted(this.auth.registerFido2Credential(name, undefined, true));

  /** Asks for a new secret, unless the last one is still on its way: only the newest works. */
  protected async registerTotp(): Promise<void> {
    if (this.isRegisteringTotp) {
      return;
    }
    this.registration.set(undefined);
    this.hasTotpError.set(false);
    this.isRegisteringTotp = true;
    const registration = await this.auth.registerTotp().catch(() => undefined);
    this.isRegisteringTotp = false;
    this.registration.set(registration);
    this.hasTotpError.set(!registration);
  }

  /** Browsers refuse a second request for a key while one is open. */
  protected async useKey(): Promise<void> {
    if (!this.isUsingKey()) {
      this.isUsingKey.set(true);
      this.hasFido2Error.set(!(await succeeds(this.auth.authenticateFido2())));
      this.isUsingKey.set(false);
    }
  }

  /** After a reload the page first has to learn from the service that a second factor is missing. */
  private async enter(settled: Promise<boolean>): Promise<void> {
    const hasNetwork = this.config() !== undefined || (await settled);
    const config = this.config();
    if (this.destroyRef.destroyed) {
      return;
    }
    if (!config) {
      const elsewhere = this.auth.isAuthenticated() ? '/' : '/login';
      await this.router.navigateByUrl(hasNetwork ? elsewhere : '/offline?fromUrl=%2Fmfa-auth');
      return;
    }
    const choice = factorChoice(config);
    this.choice.set(choice);
    if (choice.isEnrolling && !choice.enabled.length) {
      this.error.set(
        'Your organization requires a second factor, but allows no method for it. Please ask an admin of your organization to allow one.',
      );
      return;
    }
    this.show(choice.firstView);
  }

  private async accepted(request: Promise<void>): Promise<boolean> {
    const isAccepted = await succeeds(request);
    if (isAccepted && this.choice().isEnrolling) {
      this.view.set(MfaViewMode.MFARegistrationComplete);
    }
    return isAccepted;
  }
}

/** A toast has told about a failure already. */
const succeeds = (request: Promise<void>): Promise<boolean> =>
  request.then(
    () => true,
    () => false,
  );
