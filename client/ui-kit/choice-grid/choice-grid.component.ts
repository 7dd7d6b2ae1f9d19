import { Component, ElementRef, computed, inject, input, model } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ButtonComponent } from '../button/button.component';
import { Icon } from '../icons/icon';
import { nextInGrid } from './next-in-grid';

export interface GridChoice<Value> {
  readonly value: Value;
  readonly label: string;
  readonly icon: Icon;
  /** Number of the preset colour in which the icon is drawn. */
  readonly color: number;
  /** Name for automation. */
  readonly pw?: string;
}

/** Chooses one of many colours or icons. The grid is one stop for the Tab key; arrow keys move within it. */
@Component({
  selector: 'vyn-choice-grid',
  imports: [ButtonComponent, MatTooltip],
  template: `
    @for (choice of choices(); track choice.value) {
      <button
        class="vyn-button vyn-tertiary choice"
        role="radio"
        [class.selected]="choice.value === selected()"
        [attr.aria-checked]="choice.value === selected()"
        [attr.aria-label]="choice.label"
        [attr.data-pw]="choice.pw"
        [tabindex]="choice.value === reachable() ? 0 : -1"
        [disabled]="disabled()"
        [icon]="choice.icon"
        [iconPresetColorNumber]="choice.color"
        [matTooltip]="choice.label"
        (click)="selected.set(choice.value)"
      ></button>
    }
  `,
  styleUrl: './choice-grid.component.scss',
  host: {
    role: 'radiogroup',
    '[attr.aria-label]': 'label()',
    '[attr.aria-disabled]': 'disabled() || null',
    '(keydown)': 'move($event)',
  },
})
export class ChoiceGridComponent<Value> {
  readonly label = input.required<string>();
  readonly choices = input.required<readonly GridChoice<Value>[]>();
  readonly selected = model.required<Value>();
  readonly disabled = input(false);

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly reachable = computed(() => {
    const values = this.choices().map(({ value }) => value);
    return values.includes(this.selected()) ? this.selected() : values[0];
  });

  /** Focuses the chosen item. */
  focus(): void {
    this.element.querySelector<HTMLElement>('[tabindex="0"]')?.focus();
  }

  protected move(event: KeyboardEvent): void {
    const buttons = [...this.element.querySelectorAll('button')];
    const places = buttons.map(({ offsetLeft: x, offsetTop: y }) => ({ x, y }));
    const next = nextInGrid(places, buttons.indexOf(event.target as HTMLButtonElement), event.key);
    if (next !== undefined) {
      event.preventDefault();
      buttons[next]?.focus();
    }
  }
}
