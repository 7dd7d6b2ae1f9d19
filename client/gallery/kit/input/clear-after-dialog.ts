import { Component, signal } from '@angular/core';

import { DateTimePickerComponent } from '@client/ui-kit/date-time/date-time-picker.component';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';

/** A date and a time in a dialog, where most of them are asked for. */
@Component({
  selector: 'gallery-clear-after-dialog',
  imports: [DateTimePickerComponent, DialogComponent],
  template: `
    <vyn-dialog primaryButtonName="Save" [primaryButtonDisabled]="!value()">
      <vyn-date-time-picker filterType="past" [(value)]="value" />
    </vyn-dialog>
  `,
})
export class ClearAfterDialog {
  protected readonly value = signal<Date | undefined>(undefined);
}
