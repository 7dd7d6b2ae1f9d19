/*
 * Asks for one name and closes the dialog with it, trimmed. The button and the Enter key both lead
 * to `save()`, which does nothing while the form is invalid, and the secondary button closes
 * without a name. `values` holds the text, and the form around it adds the one rule that decides
 * about validity.
 */
import { Component, inject, signal } from '@angular/core';
import { FormField, form, validate } from '@angular/forms/signals';
import { MatDialogRef } from '@angular/material/dialog';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';

const LONGEST = 50;

/** Asks for the name of a theme that is exported, and closes with it. */
@Component({
  selector: 'halvio-theme-name-dialog',
  imports: [DialogComponent, FocusOnShowDirective, FormField, InputFieldDirective],
  template: `
    <vyn-dialog
      mainTitle="Export Theme"
      primaryButtonName="Export"
      [customButtonHandlers]="true"
      [primaryButtonDisabled]="!theme().valid()"
      (primaryButtonClicked)="save()"
      (secondaryButtonClicked)="dialog.close()"
    >
      <p>Name your theme. This will be the SCSS mixin and file name.</p>
      <form (submit)="$event.preventDefault(); save()">
        <input
          type="text"
          label="Theme name"
          placeholder="My Theme"
          autocomplete="off"
          vynFocusOnShow
          [customErrorMessages]="errors"
          [formField]="theme.name"
        />
      </form>
    </vyn-dialog>
  `,
  styles: `
    p {
      margin-bottom: 16px;
      color: var(--color-text-secondary);
    }
  `,
})
export class ThemeNameDialogComponent {
  protected readonly dialog = inject<MatDialogRef<unknown, string>>(MatDialogRef);

  private readonly values = signal({ name: '' });
  /**
   * The keys have to match the kinds that the rule below returns, as they link an error to its
   * message.
   */
  protected readonly errors = {
    blank: 'Theme name is required.',
    tooLong: `Theme name must be shorter than ${LONGEST} characters.`,
  };
  protected readonly theme = form(this.values, (path) =>
    validate(path.name, ({ value }) => {
      // Blank is tested first, so 60 spaces count as blank and not as too long. The length is
      // taken before trimming, so spaces at the ends count towards it.
      const kind = !value().trim() ? 'blank' : value().length > LONGEST ? 'tooLong' : undefined;
      // Without a kind this returns `undefined`, which means that the name is valid.
      return kind && { kind };
    }),
  );

  protected save(): void {
    // Enter submits the form even while the button is disabled.
    if (this.theme().valid()) {
      this.dialog.close(this.values().name.trim());
    }
  }
}
