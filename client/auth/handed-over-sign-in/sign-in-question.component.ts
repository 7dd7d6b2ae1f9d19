import { Component, output } from '@angular/core';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';

import { AuthIntroComponent } from '../frame/auth-intro.component';

/** Asks whether an unexpected sign-in is the person's own. The page can add an explanation. */
@Component({
  selector: 'halvio-sign-in-question',
  imports: [AuthIntroComponent, ButtonComponent, FocusOnShowDirective],
  // The heading gets the focus and not the buttons, so that a stray key press doesn't answer the question.
  template: `
    <div class="view">
      <halvio-auth-intro heading="Continue this login?" tabindex="-1" vynFocusOnShow>
        <ng-content>
          A link has opened the app to log you in. Continue only if you have just logged in yourself.
        </ng-content>
      </halvio-auth-intro>
      <button class="vyn-button vyn-primary large-button" (click)="accept.emit()">Continue</button>
      <p class="hint"><button type="button" class="vyn-link" (click)="refuse.emit()">Not now</button></p>
    </div>
  `,
  styleUrl: '../frame/auth-view.scss',
})
export class SignInQuestionComponent {
  readonly accept = output();
  readonly refuse = output();
}
