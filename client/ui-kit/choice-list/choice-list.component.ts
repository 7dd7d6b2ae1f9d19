import { NgTemplateOutlet } from '@angular/common';
import { AfterContentInit, Component, TemplateRef, booleanAttribute, computed, input } from '@angular/core';

import { BoundControl } from '../field/bound-control';
import { choiceErrorMessages } from '../field/error-messages';

export interface Choice<T = unknown> {
  readonly label: string;
  /** Unique in its list; compared by identity. */
  readonly value: T;
}

let count = 0;

/** A form field whose choices are radio buttons or check boxes. Its value is always a list. */
@Component({
  selector: 'vyn-choice-list',
  imports: [NgTemplateOutlet],
  templateUrl: './choice-list.component.html',
  styleUrl: './choice-list.component.scss',
  host: {
    '[id]': 'id',
    '[attr.role]': "multiSelect() ? 'group' : 'radiogroup'",
    '[attr.aria-labelledby]': "label() ? id + '-label' : null",
    '[attr.aria-describedby]': "id + '-description ' + id + '-error'",
  },
})
export class ChoiceListComponent<T> implements AfterContentInit {
  readonly label = input<string>();
  readonly description = input<string>();
  readonly multiSelect = input(false, { transform: booleanAttribute });
  readonly choices = input<readonly Choice<T>[]>([]);
  /** Drawn at the right end of every row, with the row's choice as its context. */
  readonly trailingItemTemplate = input<TemplateRef<{ $implicit: Choice<T> }>>();
  readonly itemDisplayMode = input<'default' | 'tall'>('default');

  protected readonly id = `vyn-choice-list-${count++}`;
  protected readonly control = new BoundControl<readonly T[]>();
  protected readonly selectedValues = computed(() => this.control.value() ?? []);

  ngAfterContentInit(): void {
    this.control.follow();
  }

  protected errorMessages(): string[] {
    return choiceErrorMessages(this.control.errors());
  }

  /** Values keep the order in which they were chosen. */
  protected toggleSelection({ value }: Choice<T>): void {
    const values = this.selectedValues();
    if (!this.multiSelect()) {
      this.control.change([value]);
    } else if (values.includes(value)) {
      this.control.change(values.filter((other) => other !== value));
    } else {
      this.control.change([...values, value]);
    }
  }
}
