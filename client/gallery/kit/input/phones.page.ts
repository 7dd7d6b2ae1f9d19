import { Component, inject } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { PhoneNumberInputComponent } from '@client/ui-kit/phone/phone-number-input.component';

import { PhoneDialog } from './phone-dialog';

/** The field for telephone numbers: empty, filled, optional, and where it can't be changed. */
@Component({
  selector: 'gallery-phones',
  imports: [ButtonComponent, PhoneNumberInputComponent, ReactiveFormsModule],
  templateUrl: './phones.page.html',
  styleUrl: '../../examples.scss',
  host: { role: 'main' },
})
export class PhonesPage {
  private readonly dialogs = inject(DialogService);

  protected readonly mobile = new FormControl('');
  protected readonly office = new FormControl('+33142685300');
  protected readonly fax = new FormControl('');
  protected readonly home = new FormControl('');
  protected readonly locked = new FormControl({ value: '+4915123456789', disabled: true });

  protected openDialog(): void {
    this.dialogs.open(PhoneDialog, { data: { allowDismiss: true, title: 'Add a phone number' } });
  }
}
