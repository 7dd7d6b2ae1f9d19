import { Component, signal } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';

import { ChipListInputComponent } from '@client/ui-kit/chip-list/chip-list-input.component';
import { DialogComponent } from '@client/ui-kit/dialog/dialog.component';
import { FormValidators } from '@client/ui-kit/field/form-validators';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { SelectComponent } from '@client/ui-kit/select/select.component';

import { PEOPLE, Person, fromChip, toChip } from '../../people';

/** Fields in a dialog, where most of them are. */
@Component({
  selector: 'gallery-form-dialog',
  imports: [
    ChipListInputComponent,
    DialogComponent,
    InputFieldDirective,
    ReactiveFormsModule,
    SelectComponent,
  ],
  template: `
    <vyn-dialog primaryButtonName="Create" [primaryButtonDisabled]="name.invalid">
      <div class="form">
        <div><input type="text" label="Channel name" [formControl]="name" /></div>
        <vyn-select
          label="Section"
          [options]="['Launch', 'Channels', 'Archive prep']"
          [formControl]="section"
        />
        <vyn-tiptap-chip-list-input
          placeholder="Invite people"
          shouldAutoFocus
          [items]="people"
          [toMentionMatch]="toChip"
          [fromMentionMatch]="fromChip"
          [(selectedItems)]="members"
        />
      </div>
    </vyn-dialog>
  `,
  styles: `
    .form {
      display: grid;
      gap: 20px;
    }
  `,
})
export class FormDialog {
  protected readonly name = new FormControl('', FormValidators.requireNonWs);
  protected readonly section = new FormControl('Channels');
  protected readonly members = signal<readonly Person[]>([]);
  protected readonly people = PEOPLE;
  protected readonly toChip = toChip;
  protected readonly fromChip = fromChip;
}
