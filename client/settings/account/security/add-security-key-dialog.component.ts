import { Component, inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';

import { TextDialogComponent } from './text-dialog.component';

/** Names a security key and registers it. */
@Component({
  selector: 'halvio-add-security-key-dialog',
  imports: [TextDialogComponent],
  template: `
    <halvio-text-dialog
      heading="Add Security Key"
      label="Name"
      placeholder="Security key name"
      [isCode]="false"
      [action]="register"
    />
  `,
})
export class AddSecurityKeyDialogComponent {
  private readonly auth = inject(AuthFacade);
  protected readonly register = (name: string) => this.auth.registerFido2Credential(name);
}
