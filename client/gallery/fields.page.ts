import { Component, signal } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';

import { ChoiceListComponent } from '@client/ui-kit/choice-list/choice-list.component';
import { FormValidators } from '@client/ui-kit/field/form-validators';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';

/** Everything that takes a person's input, in every state. */
@Component({
  selector: 'gallery-fields',
  imports: [ChoiceListComponent, InputFieldDirective, ReactiveFormsModule],
  templateUrl: './fields.page.html',
  styleUrl: './examples.scss',
  host: { role: 'main' },
})
export class FieldsPage {
  protected readonly name = new FormControl('', FormValidators.required);
  protected readonly email = new FormControl('ann@', FormValidators.email);
  protected readonly team = new FormControl('Northwind Labs', FormValidators.requireNonWs);
  protected readonly off = new FormControl({ value: 'Only owners change this', disabled: true });
  protected readonly password = new FormControl('correct horse', FormValidators.required);
  protected readonly search = new FormControl('');
  protected readonly filter = signal('autumn');

  protected readonly notify = new FormControl(['mentions']);
  protected readonly days = new FormControl([], FormValidators.required);
  protected readonly sound = new FormControl({ value: ['pling'], disabled: true });
  protected readonly notifyChoices = [
    { label: 'All messages', value: 'all' },
    { label: 'Mentions and direct messages', value: 'mentions' },
    { label: 'Nothing', value: 'none' },
  ];
  protected readonly dayChoices = ['Monday', 'Tuesday', 'Wednesday'].map((day) => ({
    label: day,
    value: day,
  }));
  protected readonly soundChoices = [
    { label: 'Pling', value: 'pling', length: '0.4 s' },
    {
      label: 'A bell that rings for a while, for people who sit far from their desk',
      value: 'bell',
      length: '2 s',
    },
  ];

  protected readonly longText =
    'Where the people who look after the release notes, the roll-back and the announcements meet';

  constructor() {
    for (const control of [this.email, this.team]) {
      control.markAsDirty();
      control.markAsTouched();
    }
    this.team.setValue('  ');
  }
}
