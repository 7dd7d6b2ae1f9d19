/*
 * Sets up form controls, choices and people for the input components to show in filled, empty,
 * disabled and failing states. The people are generated once for the module, and the signals and
 * controls refer to them by record or by id. The chip list works with a shape of its own, so a
 * pair of functions turns a person into a chip and a chip's id back into the person. The
 * constructor puts a few controls into the state they would have after someone had used them.
 */
import { Component, signal } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ChipListInputComponent } from '@client/ui-kit/chip-list/chip-list-input.component';
import { ChoiceListComponent } from '@client/ui-kit/choice-list/choice-list.component';
import { FormValidators } from '@client/ui-kit/field/form-validators';
import { InputFieldDirective } from '@client/ui-kit/field/input-field.directive';
import type { MentionMatch } from '@client/ui-kit/mentions/mention-match';
import { SelectComponent } from '@client/ui-kit/select/select.component';

/**
 * The generator below has the lengths 8 and 6 of these two lists written into it, so they must
 * change together. Index 13 gives "Kofi Sato": 13 % 8 is 5, and 13 / 8 rounded down is 1. The 48
 * pairs are used up after index 47, so from there on the index is added to keep names distinct, as
 * in "Mara Okafor 48".
 */
const FIRST_NAMES = ['Mara', 'Ben', 'Lars', 'Ann', 'Wilhelmina Theodora', 'Kofi', 'Noor', 'Ida'];
const LAST_NAMES = ['Okafor', 'Sato', 'Winther', 'Keller', 'van der Westhuizen-Papadopoulou', 'Lind'];

/** Enough people to scroll through for a while. */
const PEOPLE = Array.from({ length: 5000 }, (_, index) => ({
  id: `p${index}`,
  name: `${FIRST_NAMES[index % 8]} ${LAST_NAMES[Math.floor(index / 8) % 6]}${index < 48 ? '' : ` ${index}`}`,
  email: `p${index}@northwind.example`,
}));

/**
 * Derived from the generated records, so a field added there is part of the type at once.
 */
type Person = (typeof PEOPLE)[number];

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

  protected readonly people = PEOPLE;
  protected readonly space = new FormControl('');
  /**
   * The values are ids of generated people, here those of Ann Okafor and Ben Okafor.
   */
  protected readonly reviewers = new FormControl(['p3', 'p1']);
  /**
   * The type is spelled out because an empty array says nothing about its elements.
   */
  protected readonly senders = new FormControl<string[]>([]);
  protected readonly owner = new FormControl('p2');
  protected readonly required = new FormControl('', FormValidators.required);
  protected readonly locked = new FormControl({ value: 'Product', disabled: true });

  protected readonly members = signal<readonly Person[]>(PEOPLE.slice(0, 2));
  protected readonly submitted = signal('');
  /**
   * The colour is a number from 1 to 8, taken from the digits after the "p" of the id: p0 gets 1,
   * p7 gets 8, and p13 gets 6, as 13 % 8 is 5. An id in another form would give NaN.
   */
  protected readonly toChip = (person: Person): MentionMatch => ({
    id: person.id,
    value: person.name,
    secondaryValue: person.email,
    avatarColor: 1 + (Number(person.id.slice(1)) % 8),
  });
  /**
   * Only the id counts on the way back; the other fields of the chip are ignored. An id that no
   * person has gives undefined.
   */
  protected readonly fromChip = ({ id }: MentionMatch): Person | undefined =>
    PEOPLE.find((person) => person.id === id);
  protected readonly names = (people: readonly Person[]) => people.map((person) => person.name).join(', ');

  /**
   * Adds p6 from the page's side, not through the input. The array is built anew because a signal
   * compares by reference and would miss a change in place.
   */
  protected addFromOutside(): void {
    this.members.update((members) => [...members, ...PEOPLE.slice(6, 7)]);
  }

  protected readonly longText =
    'Where the people who look after the release notes, the roll-back and the announcements meet';

  constructor() {
    // Controls start out pristine and untouched, states in which forms commonly hold errors back.
    // Marking them makes these three look as if someone had already edited and left them.
    for (const control of [this.email, this.team, this.required]) {
      control.markAsDirty();
      control.markAsTouched();
    }
    // Replaces the initial name with two spaces, a value that isn't empty and yet holds no text.
    // Setting a value from code doesn't mark a control as dirty, which is why the loop does that.
    this.team.setValue('  ');
  }
}
