import { Component } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';

import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { PhoneNumberInputComponent } from '@client/ui-kit/phone/phone-number-input.component';

/** A phone number where the list of countries is higher than what is around it. */
@Component({
  selector: 'gallery-phone-dialog',
  imports: [DialogComponent, PhoneNumberInputComponent, ReactiveFormsModule],
  template: `
    <vyn-dialog primaryButtonName="Save" [primaryButtonDisabled]="number.invalid">
      <label class="no-description" for="new-phone">Number</label>
      <vyn-phone-number-input fieldId="new-phone" [formControl]="number" />
    </vyn-dialog>
  `,
})
export class PhoneDialog {
  protected readonly number = new FormControl('');
}
