/*
 * Lays out a heading and an explanation beside a red button and reports a click to the parent. It
 * performs nothing itself, so confirming and carrying out the step are the parent's task.
 */
import { Component, input, output } from '@angular/core';

import { ButtonComponent } from '@client/ui-kit/button/button.component';

/** A button for leaving, converting or archiving a channel or space, beside an explanation. */
@Component({
  selector: 'halvio-parting-step',
  imports: [ButtonComponent],
  template: `
    <div>
      <h4 class="input-label">{{ heading() }}</h4>
      <p class="input-description">{{ text() }}</p>
    </div>
    <button class="vyn-button vyn-danger" [disabled]="disabled()" (click)="chosen.emit()">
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

    h4,
    p {
      margin-bottom: 0;
    }
  `,
})
export class PartingStepComponent {
  readonly heading = input.required<string>();
  readonly text = input.required<string>();
  readonly button = input.required<string>();
  /**
   * Optional, unlike the texts: the button can be used unless the parent says otherwise.
   */
  readonly disabled = input(false);
  /**
   * Carries no value; the parent knows which step this instance stands for.
   */
  readonly chosen = output();
}
