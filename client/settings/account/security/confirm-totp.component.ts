import { Component, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';

import { TextDialogComponent } from './text-dialog.component';

/** Asks for a code of the authenticator app, before another second factor is changed. */
@Component({
  selector: 'halvio-confirm-totp',
  imports: [TextDialogComponent],
  template: `
    <halvio-text-dialog
      heading="Confirm Authenticator App"
      label="Code"
      placeholder="Enter code"
      [action]="confirm"
    >
      <p>Please enter the code you see in your authenticator app</p>
    </halvio-text-dialog>
  `,
  styles: 'p { margin-bottom: 16px }',
})
export class ConfirmTotpComponent {
  private readonly auth = inject(AuthFacade);
  protected readonly confirm = (code: string) => this.auth.authenticateTotp(code);
}
