import { Component, input, output } from '@angular/core';

import { ButtonComponent } from './button.component';

/** A button beside a heading and a text that say what it does. */
@Component({
  selector: 'vyn-explained-button',
  imports: [ButtonComponent],
  template: `
    <div>
      <h3 class="input-label">{{ heading() }}</h3>
      <p class="input-description">{{ text() }}</p>
    </div>
    <button
      class="vyn-button"
      [class.vyn-primary]="look() === 'primary'"
      [class.vyn-secondary]="look() === 'secondary'"
      [class.vyn-danger]="look() === 'danger'"
      [disabled]="disabled()"
      [attr.aria-busy]="isBusy() || null"
      [attr.aria-disabled]="isBusy() || null"
      (click)="isBusy() || chosen.emit()"
    >
      {{ button() }}
    </button>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: 8px 16px;
      align-items: center;
      justify-content: space-between;
    }

    div {
      flex: 1 1 240px;
    }

    p {
      margin-bottom: 0;
    }
  `,
})
export class ExplainedButtonComponent {
  readonly heading = input.required<string>();
  readonly text = input.required<string>();
  readonly button = input.required<string>();
  readonly look = input<'primary' | 'secondary' | 'danger'>('danger');
  readonly disabled = input(false);
  readonly isBusy = input(false);
  readonly chosen = output();
}
