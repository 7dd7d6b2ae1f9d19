import { Component, input, signal } from '@angular/core';
import { FormField, FormRoot, form, maxLength, validate } from '@angular/forms/signals';

import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { LONGEST_NAME } from '@common/people/field-length-limits';

import { AuthIntroComponent } from '../frame/auth-intro.component';
import { AuthSubmitComponent } from '../frame/auth-submit.component';

/** A view that asks for one text: a code, or the name of a key. Its content explains what for. */
@Component({
  selector: 'halvio-factor-form',
  imports: [
    AuthIntroComponent,
    AuthSubmitComponent,
    FocusOnShowDirective,
    FormField,
    FormRoot,
    InputFieldDirective,
  ],
  template: `
    <div class="view">
      <halvio-auth-intro [heading]="heading()"><ng-content /></halvio-auth-intro>
      <form [formRoot]="textForm">
        <div>
          <input
            class="large-field"
            type="text"
            autocapitalize="none"
            spellcheck="false"
            vynFocusOnShow
            [attr.aria-label]="placeholder()"
            [placeholder]="placeholder()"
            [attr.autocomplete]="isCode() ? 'one-time-code' : 'off'"
            [attr.inputmode]="isCode() ? 'numeric' : null"
            [formField]="textForm.text"
          />
        </div>
        <halvio-auth-submit
          [isInvalid]="textForm().invalid()"
          [isBusy]="textForm().submitting() || isAccepted()"
          >{{ button() }}</halvio-auth-submit
        >
      </form>
    </div>
  `,
  styleUrl: '../frame/auth-view.scss',
})
export class FactorFormComponent {
  readonly heading = input.required<string>();
  readonly placeholder = input.required<string>();
  readonly button = input('Continue');
  readonly isCode = input(true);
  /** Resolves to whether the text was accepted. If not, it stays in the field to be corrected. */
  readonly action = input.required<(text: string) => Promise<boolean>>();

  /** Whether the text was accepted. Until the sign-in goes on, the button stays busy. */
  protected readonly isAccepted = signal(false);

  protected readonly textForm = form(
    signal({ text: '' }),
    ({ text }) => {
      maxLength(text, LONGEST_NAME);
      validate(text, ({ value }) => (value().trim() ? null : { kind: 'required' }));
    },
    { submission: { action: () => this.submit() } },
  );

  private async submit(): Promise<void> {
    if (!this.isAccepted()) {
      this.isAccepted.set(await this.action()(this.textForm.text().value().trim()));
    }
  }
}
