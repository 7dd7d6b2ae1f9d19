import { Component, input, linkedSignal, model } from '@angular/core';
import { FormsModule } from '@angular/forms';

import { TimeOfDay } from '@client/core/dates/date-utils';

import { TabGroupComponent } from '../../tabs/tab-group.component';
import { TimeEntry, toTimeEntry, toTimeOfDay } from './time-entry';
import { TwoDigitNumberDirective } from './two-digit-number.directive';

/** Hour and minute to type, AM or PM to choose. */
@Component({
  selector: 'vyn-time-input',
  imports: [FormsModule, TabGroupComponent, TwoDigitNumberDirective],
  templateUrl: './time-input.component.html',
  styleUrl: './time-input.component.scss',
  host: {
    role: 'group',
    'aria-label': 'Enter time',
    '[class.size-small]': `size() === 'small'`,
    '(keydown)': 'keepTab($event)',
  },
})
export class TimeInputComponent {
  readonly value = model<TimeOfDay>();
  readonly size = input<'medium' | 'small'>('medium');
  readonly showLabel = input(true);

  protected readonly halves = ['AM', 'PM'].map((half) => ({ label: half, alias: half }));

  /** What is typed stays in the fields as long as it means the current value. */
  protected readonly entry = linkedSignal<TimeOfDay | undefined, TimeEntry>({
    source: this.value,
    computation: (value, previous) => {
      const typed = previous && toTimeOfDay(previous.value);
      const isTyped = typed && typed.hours === value?.hours && typed.minutes === value.minutes;
      return isTyped ? previous.value : toTimeEntry(value);
    },
  });

  protected change(part: Partial<TimeEntry>): void {
    const entry = { ...this.entry(), ...part };
    // An hour that is left out counts as 12, so the field must not go on showing its placeholder.
    this.entry.set({ ...entry, hour: part.hour ?? (entry.hour || '12') });
    this.value.set(toTimeOfDay(this.entry()));
  }

  protected leaveHour(): void {
    if (this.value() && !this.entry().hour) {
      this.change({});
    }
  }

  /** Keeps the Tab key from a menu around the fields, which would close. */
  protected keepTab(event: KeyboardEvent): void {
    if (event.key === 'Tab') {
      event.stopPropagation();
    }
  }

  protected chooseHalf(alias: string): void {
    this.change({ half: alias === 'PM' ? 'PM' : 'AM' });
  }
}
