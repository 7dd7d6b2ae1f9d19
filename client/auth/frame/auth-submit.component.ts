import { Component, input } from '@angular/core';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

/** The main button of a sign-in form. */
@Component({
  selector: 'halvio-auth-submit',
  imports: [ButtonComponent, LoaderComponent],
  // Never `disabled`: the button would still be disabled when Enter follows a pasted text at once.
  template: `
    <button
      class="vyn-button vyn-primary large-button"
      type="submit"
      [attr.aria-disabled]="isInvalid() || null"
    >
      @if (isBusy()) {
        <vyn-loader class="small-loader" />
      }
      <ng-content />
    </button>
  `,
  styleUrl: './auth-view.scss',
})
export class AuthSubmitComponent {
  /** True if the form can't be submitted. */
  readonly isInvalid = input.required<boolean>();
  readonly isBusy = input.required<boolean>();
}
