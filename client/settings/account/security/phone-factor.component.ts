import { Component, computed, effect, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, ReactiveFormsModule, Validators } from '@angular/forms';
import { FormField, form } from '@angular/forms/signals';

import { PhoneEditState } from '@client/core/auth/account-security';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { Add_Fill } from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { PhoneNumberInputComponent } from '@client/ui-kit/phone/phone-number-input.component';

import { OwnFactors } from './own-factors';

/**
 * The phone that gets codes by text message. If the dialog is closed during a change of the number, the change goes on
 * where it was.
 */
@Component({
  selector: 'halvio-phone-factor',
  imports: [
    ButtonComponent,
    FocusOnShowDirective,
    FormField,
    InputFieldDirective,
    LoaderComponent,
    PhoneNumberInputComponent,
    ReactiveFormsModule,
  ],
  templateUrl: './phone-factor.component.html',
  styles: `
    form,
    .current {
      display: flex;
      flex-wrap: wrap;
      gap: 8px;
      align-items: start;
    }

    vyn-phone-number-input,
    .code {
      flex: 1 1 220px;
      max-width: 320px;
    }
  `,
})
export class PhoneFactorComponent {
  protected readonly auth = inject(AuthFacade);
  private readonly factors = inject(OwnFactors);

  protected readonly steps = PhoneEditState;
  protected readonly icons = { Add_Fill };
  protected readonly step = this.auth.addPhoneNumberState;
  protected readonly current = computed(() => this.factors.record()?.mfaPhoneNumber ?? '');

  protected readonly shown = new FormControl({ value: '', disabled: true }, { nonNullable: true });
  protected readonly phoneNumber = new FormControl(this.current(), {
    nonNullable: true,
    validators: Validators.required,
  });
  private readonly phoneStatus = toSignal(this.phoneNumber.statusChanges);
  protected readonly isPhoneValid = computed(
    () => (this.phoneStatus() ?? this.phoneNumber.status) === 'VALID',
  );
  protected readonly code = form(signal({ verificationCode: '' }));
  protected readonly isBusy = signal(false);

  constructor() {
    effect(() => this.shown.setValue(this.current()));
  }

  /** Begins a change of the number. The code of the old phone is asked for only when the new one gets its own. */
  protected async edit(): Promise<void> {
    if (this.current() || (await this.factors.prove())) {
      this.auth.editUserPhoneNumber();
    }
  }

  protected async sendCode(): Promise<void> {
    // The field only formats the number once its rules are loaded.
    const phoneNumber = this.phoneNumber.value.replace(/[^+\d]/g, '');
    if (this.isPhoneValid() && phoneNumber) {
      await this.run(async () => {
        if (phoneNumber === this.current() || (await this.factors.prove())) {
          await this.auth.sendPhoneVerificationCode(phoneNumber);
        }
      });
    }
  }

  protected async verify(): Promise<void> {
    const code = this.code.verificationCode().value().trim();
    if (code) {
      await this.run(async () => {
        await this.auth.verifyPhoneNumber(code);
        this.code.verificationCode().value.set('');
      });
    }
  }

  protected async clear(): Promise<void> {
    await this.run(async () => {
      if (await this.factors.prove()) {
        await this.auth.deletePhoneNumber();
        this.phoneNumber.reset('');
      }
    });
  }

  /** One request at a time. A toast tells of a failure, and what was typed stays. */
  private async run(act: () => Promise<void>): Promise<void> {
    if (!this.isBusy()) {
      this.isBusy.set(true);
      await act().catch(() => undefined);
      this.isBusy.set(false);
    }
  }
}
