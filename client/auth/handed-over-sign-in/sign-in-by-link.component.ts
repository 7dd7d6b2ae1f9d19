/*
 * Words the question of whether a link may sign this browser in, and passes the answer to the
 * object that the parent hands in. If that object knows a signed-in address, the text names the
 * account that would be replaced.
 */
import { Component, input } from '@angular/core';

import { SignInByLink } from './sign-in-by-link';
import { SignInQuestionComponent } from './sign-in-question.component';

/** The question of a page whose address can sign somebody in. */
@Component({
  selector: 'halvio-sign-in-by-link',
  imports: [SignInQuestionComponent],
  template: `
    <halvio-sign-in-question (accept)="signIn().accept()" (refuse)="signIn().refuse()">
      @if (signIn().signedInAs; as email) {
        This browser is logged in as <strong>{{ email }}</strong>. The link you followed logs in with an
        account of its own instead. Continue only if you expected that.
      } @else {
        A link wants to log this browser in. Continue only if you have just logged in yourself.
      }
    </halvio-sign-in-question>
  `,
})
export class SignInByLinkComponent {
  /**
   * Has to be the instance whose `agreed()` the page awaits, or accepting resolves nothing.
   */
  readonly signIn = input.required<SignInByLink>();
}
