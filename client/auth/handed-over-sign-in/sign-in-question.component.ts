import { Component, input } from '@angular/core';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';

import { AuthIntroComponent } from '../frame/auth-intro.component';
import { HandedOverSignIn } from './handed-over-sign-in';

/** Asks whether a sign-in that nobody here has asked for is the person's own. */
@Component({
  selector: 'halvio-sign-in-question',
  imports: [AuthIntroComponent, ButtonComponent, FocusOnShowDirective],
  template: `
    @if (signIn().unexpected(); as unexpected) {
      <div class="view">
        <halvio-auth-intro heading="Continue this login?">
          A link has opened the app to log you in. Continue only if you have just logged in yourself.
        </halvio-auth-intro>
        <button
          class="vyn-button vyn-primary large-button"
          vynFocusOnShow
          (click)="signIn().take(unexpected)"
        >
          Continue
        </button>
        <p class="hint">
          <button type="button" class="vyn-link" (click)="signIn().dismiss()">Not now</button>
        </p>
      </div>
    }
  `,
  styleUrl: '../frame/auth-view.scss',
})
export class SignInQuestionComponent {
  readonly signIn = input.required<HandedOverSignIn>();
}
