import { Component } from '@angular/core';

import { AuthWrapperComponent } from './frame/auth-wrapper.component';

export const AUTHENTICATION_FAILED = 'An error occurred while trying to authenticate. Please try again.';

/** Where a sign-in ends whose rights could not be loaded. */
@Component({
  selector: 'halvio-auth-error',
  imports: [AuthWrapperComponent],
  template: '<halvio-auth-wrapper [error]="error" />',
})
export class AuthErrorPage {
  protected readonly error = AUTHENTICATION_FAILED;
}
