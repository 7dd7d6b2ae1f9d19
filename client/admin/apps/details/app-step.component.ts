import { Component, input, output } from '@angular/core';

import { ButtonComponent } from '@client/ui-kit/button/button.component';

/** Something that can be done with an app: what it means, and its button. */
@Component({
  selector: 'halvio-app-step',
  imports: [ButtonComponent],
  template: `
    <div>
      <h3 class="input-label">{{ heading() }}</h3>
      <p class="input-description">{{ text() }}</p>
    </div>
    @if (button(); as button) {
      <button
        class="vyn-button"
        [class.vyn-primary]="look() === 'primary'"
        [class.vyn-secondary]="look() === 'secondary'"
        [class.vyn-danger]="look() === 'danger'"
        [attr.aria-busy]="isBusy() || null"
        [attr.aria-disabled]="isBusy() || null"
        (click)="isBusy() || chosen.emit()"
      >
        {{ button }}
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: 8px 16px;
      align-items: center;
      justify-content: space-between;
      padding: 16px;
      border: 1px solid var(--color-border-primary);
      border-radius: var(--radius-125);
      background: var(--color-surface-flat);
    }

    div {
      flex: 1 1 240px;
    }

    h3,
    p {
      margin-bottom: 0;
    }

    h3 {
      margin-top: 0;
    }
  `,
})
export class AppStepComponent {
  readonly heading = input.required<string>();
  readonly text = input.required<string>();
  /** Without one, the step only tells something. */
  readonly button = input<string>();
  readonly look = input<'primary' | 'secondary' | 'danger'>('secondary');
  readonly isBusy = input(false);
  readonly chosen = output();
}
