/*
 * Hands one typed text to the `action` that the opener supplies, and reports back through the
 * dialog's result. The primary button and the Enter key both lead to `submit()`, which awaits the
 * action, closes with `true` when it resolves and keeps the dialog open when it rejects. The
 * secondary button closes without a result, so the opener can tell the two endings apart.
 */
import { Component, inject, input, signal } from '@angular/core';
import { FormField, form, maxLength } from '@angular/forms/signals';
import { MatDialogRef } from '@angular/material/dialog';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { LONGEST_NAME } from '@common/people/field-length-limits';

/** A dialog that asks for one text and closes with `true` once that was accepted. Its content explains what for. */
@Component({
  selector: 'halvio-text-dialog',
  imports: [DialogComponent, FocusOnShowDirective, FormField, InputFieldDirective],
  template: `
    <vyn-dialog
      [mainTitle]="heading()"
      [primaryButtonName]="button()"
      [customButtonHandlers]="true"
      [primaryButtonDisabled]="!fields.text().value().trim()"
      [primaryButtonLoading]="isBusy()"
      (primaryButtonClicked)="submit()"
      (secondaryButtonClicked)="dialog.close()"
    >
      <ng-content />
      <form autocomplete="off" (submit)="$event.preventDefault(); submit()">
        <input
          type="text"
          autocapitalize="none"
          spellcheck="false"
          vynFocusOnShow
          [attr.aria-label]="label() ? null : placeholder()"
          [attr.autocomplete]="isCode() ? 'one-time-code' : 'off'"
          [attr.inputmode]="isCode() ? 'numeric' : null"
          [formField]="fields.text"
          [label]="label()"
          [placeholder]="placeholder()"
        />
      </form>
    </vyn-dialog>
  `,
})
export class TextDialogComponent {
  readonly heading = input.required<string>();
  readonly label = input<string>();
  readonly placeholder = input.required<string>();
  readonly button = input('OK');
  /**
   * Code entry is the default, with a numeric keypad and autofill of one-time codes. Pass `false`
   * for other text. It only gives hints to the browser, so letters still get through.
   */
  readonly isCode = input(true);
  /** Gets the text. Rejects if it isn't accepted, and then the text stays in the field to be corrected. */
  readonly action = input.required<(text: string) => Promise<unknown>>();

  protected readonly dialog = inject<MatDialogRef<unknown>>(MatDialogRef);
  protected readonly fields = form(signal({ text: '' }), ({ text }) => maxLength(text, LONGEST_NAME));
  protected readonly isBusy = signal(false);

  protected async submit(): Promise<void> {
    const text = this.fields.text().value().trim();
    // Enter submits the form even while the button is disabled or loading, so blank text and a
    // second submit are stopped here.
    if (!text || this.isBusy()) {
      return;
    }
    this.isBusy.set(true);
    try {
      // The first call reads the input signal, the second runs the function in it.
      await this.action()(text);
      this.dialog.close(true);
    } catch {
      // A toast tells why.
    } finally {
      // Runs after a rejection too, otherwise the corrected text could not be sent.
      this.isBusy.set(false);
    }
  }
}
