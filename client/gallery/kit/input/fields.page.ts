import { Component, inject, signal } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ChipListInputComponent } from '@client/ui-kit/chip-list/chip-list-input.component';
import { ChoiceListComponent } from '@client/ui-kit/choice-list/choice-list.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { FormValidators } from '@client/ui-kit/field/form-validators';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import { SelectComponent } from '@client/ui-kit/select/select.component';

import { FormDialog } from './form-dialog';
import { PEOPLE, Person, fromChip, toChip } from '../../people';

/** Everything that takes a person's input, in every state. */
@Component({
  selector: 'gallery-fields',
  imports: [
    ButtonComponent,
    ChipListInputComponent,
    ChoiceListComponent,
    InputFieldDirective,
    ReactiveFormsModule,
    SelectComponent,
  ],
  templateUrl: './fields.page.html',
  styleUrl: '../../examples.scss',
  host: { role: 'main' },
})
export class FieldsPage {
  private readonly dialogs = inject(DialogService);

  protected readonly name = new FormControl('', FormValidators.required);
  protected readonly email = new FormControl('ann@', FormValidators.email);
  protected readonly team = new FormControl('Northwind Labs', FormValidators.requireNonWs);
  protected readonly off = new FormControl({ value: 'Only owners change this', disabled: true });
  protected readonly password = new FormControl('correct horse', FormValidators.required);
  protected readonly search = new FormControl('');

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

  protected readonly people = signal<readonly Person[]>(PEOPLE);
  protected readonly space = new FormControl('');
  protected readonly reviewers = new FormControl(['p3', 'p1']);
  protected readonly senders = new FormControl<string[]>([]);
  protected readonly owner = new FormControl('p2');
  protected readonly required = new FormControl('', FormValidators.required);
  protected readonly locked = new FormControl({ value: 'Product', disabled: true });

  protected readonly members = signal<readonly Person[]>(PEOPLE.slice(0, 2));
  protected readonly submitted = signal('');
  protected readonly toChip = toChip;
  protected readonly fromChip = fromChip;
  protected readonly names = (people: readonly Person[]) => people.map((person) => person.name).join(', ');

  protected openForm(): void {
    this.dialogs.open(FormDialog, { data: { allowDismiss: true, title: 'New channel' } });
  }

  /** The list of people is made anew, too, as whenever one of them changes. */
  protected addFromOutside(): void {
    this.people.update((people) => [...people]);
    this.members.update((members) => [...members, ...PEOPLE.slice(6, 7)]);
  }

  protected readonly longText =
    'Where the people who look after the release notes, the roll-back and the announcements meet';

  constructor() {
    for (const control of [this.email, this.team, this.required]) {
      control.markAsDirty();
      control.markAsTouched();
    }
    this.team.setValue('  ');
  }
}
