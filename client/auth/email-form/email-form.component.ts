/*
 * Binds one text field to the email model, checks it and hands the trimmed address to the action
 * of the parent. The signal form calls submit() and counts as submitting until the promise of the
 * action settles, which keeps the button busy. A text that the action resolves to appears below
 * the field; nothing is shown if it resolves to none.
 */
import { Component, input, model, signal } from '@angular/core';
import { AbstractControl, Validators } from '@angular/forms';
import { FormField, FormRoot, form, validate } from '@angular/forms/signals';

import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';

import { AuthSubmitComponent } from '../frame/auth-submit.component';

/** Asks for an e-mail address and sends it off. Its content is the text of the button. */
@Component({
  selector: 'halvio-email-form',
  imports: [AuthSubmitComponent, FocusOnShowDirective, FormField, FormRoot, InputFieldDirective],
  template: `
    <form [formRoot]="emailForm">
      <div>
        <input
          class="large-field"
          type="text"
          placeholder="name@example.com"
          inputmode="email"
          autocomplete="username"
          autocapitalize="none"
          spellcheck="false"
          vynFocusOnShow
          [label]="label()"
          [description]="description()"
          [formField]="emailForm"
        />
        <p class="input-error" role="alert">{{ error() }}</p>
      </div>
      <halvio-auth-submit [isInvalid]="emailForm().invalid()" [isBusy]="emailForm().submitting()"
        ><ng-content
      /></halvio-auth-submit>
    </form>
  `,
  styleUrl: '../frame/auth-view.scss',
  // The form is centred in it.
  styles: ':host { display: grid; }',
})
export class EmailFormComponent {
  readonly email = model.required<string>();
  readonly label = input('Email address');
  readonly description = input<string>();
  /** Sends the address. Resolves to a text for below it, if sending it once more may help. */
  readonly action = input.required<(email: string) => Promise<string | void>>();

  protected readonly error = signal('');

  protected readonly emailForm = form(
    this.email,
    (email) => {
      validate(email, ({ value }) => (value().trim() ? null : { kind: 'required' }));
      validate(email, ({ value }) => (isEmail(value().trim()) ? null : { kind: 'email' }));
    },
    { submission: { action: () => this.submit() } },
  );

  /**
   * Trims once more, because the checks don't change the model. The old text goes first, so that
   * it doesn't stand there during the next attempt, and the alert changes even if the same text
   * comes back.
   */
  private async submit(): Promise<void> {
    this.error.set('');
    this.error.set((await this.action()(this.email().trim())) ?? '');
  }
}

/**
 * The validator reads nothing but the value of the control, so a bare object will do. It accepts
 * '', so an empty field gets only the 'required' error and not 'email' as well.
 */
function isEmail(text: string): boolean {
  return !Validators.email({ value: text } as AbstractControl);
}
