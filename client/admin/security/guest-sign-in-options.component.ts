import { Component, input, output } from '@angular/core';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { KeepFocusDirective } from '@client/ui-kit/field/keep-focus.directive';
import { Guest_Fill } from '@client/ui-kit/icons';
import { LoadStateComponent } from '@client/ui-kit/loader/load-state.component';

import { NO_GUEST_RULES, SecurityForm } from './security-form';
import { SignInOptionsComponent } from './sign-in-options.component';

/** How guests sign in: like everybody, until an admin gives them rules of their own. */
@Component({
  selector: 'halvio-guest-sign-in-options',
  imports: [ButtonComponent, LoadStateComponent, SignInOptionsComponent],
  template: `
    @if (values().hasGuestLoginOverrides) {
      <halvio-sign-in-options
        [password]="values().allowPasswordForGuestUsers ?? false"
        [google]="values().allowGoogleOauthForGuestUsers ?? false"
        [microsoft]="values().allowMicrosoftOauthForGuestUsers ?? false"
        [sso]="values().allowSsoForGuestUsers ?? false"
        (passwordChange)="changed.emit({ allowPasswordForGuestUsers: $event })"
        (googleChange)="changed.emit({ allowGoogleOauthForGuestUsers: $event })"
        (microsoftChange)="changed.emit({ allowMicrosoftOauthForGuestUsers: $event })"
        (ssoChange)="changed.emit({ allowSsoForGuestUsers: $event })"
      />
      <hr />
      <h4>Remove Guest Log in Options</h4>
      <p class="input-description">
        This will remove custom guest login options and revert to your organization’s defaults
      </p>
      <button class="vyn-button vyn-danger" (click)="reset()">Reset guest login options</button>
    } @else {
      <vyn-load-state heading="Guest log in options" [icon]="icons.Guest_Fill">
        <p>Set up a different set of log in options for your guest users</p>
        <button class="vyn-button vyn-secondary" (click)="customize()">Customize guest login options</button>
      </vyn-load-state>
    }
  `,
  styles: `
    hr {
      margin: 16px 0;
    }
  `,
  hostDirectives: [KeepFocusDirective],
})
export class GuestSignInOptionsComponent {
  readonly values = input.required<SecurityForm>();
  readonly changed = output<Partial<SecurityForm>>();

  protected readonly icons = { Guest_Fill };

  protected customize(): void {
    this.changed.emit({ hasGuestLoginOverrides: true });
  }

  protected reset(): void {
    this.changed.emit({ ...NO_GUEST_RULES, hasGuestLoginOverrides: false });
  }
}
