import { Component, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';

import { TextDialogComponent } from './text-dialog.component';

/** Sends a code to the person's phone and asks for it, before another second factor is changed. */
@Component({
  selector: 'halvio-confirm-sms',
  imports: [TextDialogComponent],
  template: `
    <halvio-text-dialog heading="Confirm SMS" label="Code" placeholder="Enter SMS code" [action]="confirm">
      <p>We sent a verification code to {{ phoneNumber }}. Please enter the code below.</p>
    </halvio-text-dialog>
  `,
  styles: 'p { margin-bottom: 16px }',
})
export class ConfirmSmsComponent {
  private readonly auth = inject(AuthFacade);
  /** Never empty in practice: the dialog only opens for people with a phone. */
  protected readonly phoneNumber = this.auth.userSecurity()?.mfaPhoneNumber ?? '';

  protected readonly confirm = (code: string) => this.auth.verifyPhoneNumber(code);

  constructor() {
    // Silently, since the phone on the page isn't being edited. A toast tells of a failure.
    this.auth.sendPhoneVerificationCode(this.phoneNumber, true).catch(() => undefined);
  }
}
