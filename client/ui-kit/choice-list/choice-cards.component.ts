import { Component, booleanAttribute, input, model } from '@angular/core';

import { Icon } from '../icons/icon';
import { IconComponent } from '../icons/icon.component';

export interface ChoiceCard<Value extends string = string> {
  readonly value: Value;
  readonly title: string;
  readonly description: string;
  readonly icon?: Icon;
}

/** A few choices that need a sentence each, one of them chosen. */
@Component({
  selector: 'vyn-choice-cards',
  imports: [IconComponent],
  template: `
    <fieldset [disabled]="disabled()">
      <legend [class]="showLegend() ? 'input-label' : 'visually-hidden'">{{ legend() }}</legend>
      @for (card of cards(); track card.value) {
        <label>
          @if (card.icon; as icon) {
            <vyn-icon aria-hidden="true" [icon]="icon" />
          }
          <input
            type="radio"
            [name]="name()"
            [checked]="card.value === chosen()"
            (change)="chosen.set(card.value)"
          />
          <span>
            {{ card.title }}
            <small>{{ card.description }}</small>
          </span>
        </label>
      }
    </fieldset>
  `,
  styles: `
    fieldset {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: 8px;
      min-width: 0;
      margin: 0;
      padding: 0;
      border: 0;
    }

    .input-label {
      margin-bottom: 8px;
      padding: 0;
    }

    label {
      --vyn-icon-size: 20px;

      display: flex;
      gap: 12px;
      padding: 10px 12px;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-125);
      cursor: pointer;

      &:hover {
        border-color: var(--color-border-secondary);
      }

      &:has(:checked) {
        border-color: var(--color-border-focus);
      }

      &:has(:disabled) {
        border-color: var(--color-border-primary);
        cursor: default;
      }
    }

    vyn-icon {
      flex: none;
      color: var(--color-text-secondary);
    }

    input {
      flex: none;
      margin-top: 2px;
    }

    // The icon stands in the place of the button, which goes to the end.
    vyn-icon + input {
      order: 1;
    }

    span {
      flex: 1;
      min-width: 0;
      font: var(--type-strong);
      overflow-wrap: anywhere;
    }

    small {
      display: block;
      color: var(--color-text-secondary);
      font: var(--type-second-line);
    }
  `,
})
export class ChoiceCardsComponent<Value extends string> {
  readonly name = input.required<string>();
  readonly legend = input.required<string>();
  /** Without it, only screen readers get the legend. */
  readonly showLegend = input(false, { transform: booleanAttribute });
  readonly disabled = input(false);
  readonly cards = input.required<readonly ChoiceCard<Value>[]>();
  readonly chosen = model.required<Value>();
}
