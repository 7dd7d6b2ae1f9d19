import { Component, input, model } from '@angular/core';

export interface ChoiceCard<Value extends string = string> {
  readonly value: Value;
  readonly title: string;
  readonly description: string;
}

/** A few choices that need a sentence each, one of them chosen. */
@Component({
  selector: 'halvio-choice-cards',
  template: `
    <fieldset>
      <legend class="visually-hidden">{{ legend() }}</legend>
      @for (card of cards(); track card.value) {
        <label>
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

    label {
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
        border-color: var(--color-text-primary);
      }
    }

    input {
      margin-top: 2px;
    }

    span {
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
  /** For screen readers. */
  readonly legend = input.required<string>();
  readonly cards = input.required<readonly ChoiceCard<Value>[]>();
  readonly chosen = model.required<Value>();
}
