import { NgTemplateOutlet } from '@angular/common';
import {
  AfterContentInit,
  Component,
  TemplateRef,
  booleanAttribute,
  inject,
  input,
  signal,
} from '@angular/core';
import { ControlValueAccessor, NgControl } from '@angular/forms';

import { ControlState } from '../field/control-state';
import { choiceErrorMessages } from '../field/error-messages';

export interface Choice<T = unknown> {
  readonly label: string;
  /** Unique in its list; compared by identity. */
  readonly value: T;
}

let count = 0;

/** A form field that shows its choices as radio buttons or check boxes; its value is always a list. */
@Component({
  selector: 'vyn-choice-list',
  imports: [NgTemplateOutlet],
  templateUrl: './choice-list.component.html',
  styleUrl: './choice-list.component.scss',
  host: {
    '[id]': 'id',
    '[attr.role]': "multiSelect() ? 'group' : 'radiogroup'",
    '[attr.aria-labelledby]': "label() ? id + '-label' : null",
    '[attr.aria-describedby]': "description() ? id + '-description' : null",
  },
})
export class ChoiceListComponent<T> implements ControlValueAccessor, AfterContentInit {
  readonly label = input<string>();
  readonly description = input<string>();
  readonly multiSelect = input(false, { transform: booleanAttribute });
  readonly choices = input<readonly Choice<T>[]>([]);
  /** Drawn at the right end of every row, with the row's choice as its context. */
  readonly trailingItemTemplate = input<TemplateRef<{ $implicit: Choice<T> }>>();
  readonly itemDisplayMode = input<'default' | 'tall'>('default');

  protected readonly id = `vyn-choice-list-${count++}`;
  protected readonly selectedValues = signal<readonly T[]>([]);
  protected readonly disabled = signal(false);

  private readonly state = new ControlState();
  private changed: (values: readonly T[]) => void = () => undefined;
  private touched: () => void = () => undefined;

  constructor() {
    inject(NgControl, { self: true }).valueAccessor = this;
  }

  ngAfterContentInit(): void {
    this.state.follow();
  }

  protected errorMessages(): string[] {
    return choiceErrorMessages(this.state.errors());
  }

  /** Values keep the order in which they were chosen. */
  protected toggleSelection({ value }: Choice<T>): void {
    const values = this.selectedValues();
    if (!this.multiSelect()) this.selectedValues.set([value]);
    else if (values.includes(value)) this.selectedValues.set(values.filter((other) => other !== value));
    else this.selectedValues.set([...values, value]);
    this.changed(this.selectedValues());
    this.touched();
  }

  writeValue(values: readonly T[] | null | undefined): void {
    this.selectedValues.set(values ?? []);
  }

  registerOnChange(changed: (values: readonly T[]) => void): void {
    this.changed = changed;
  }

  registerOnTouched(touched: () => void): void {
    this.touched = touched;
  }

  setDisabledState(isDisabled: boolean): void {
    this.disabled.set(isDisabled);
  }
}
