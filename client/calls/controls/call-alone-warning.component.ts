import { Component, input, output } from '@angular/core';

import { ButtonComponent } from '@client/ui-kit/button/button.component';

import { CallCountdownComponent } from './call-countdown.component';

/** Asks somebody whom everybody has left whether the call should go on. */
@Component({
  selector: 'halvio-call-alone-warning',
  imports: [ButtonComponent, CallCountdownComponent],
  template: `
    <div class="text">
      <halvio-call-countdown [seconds]="secondsRemaining()" />
      <div role="alert">
        <strong>Still there?</strong>
        <p>
          You are the only one on the call, so this call will end in 3 minutes. Do you want to stay in the
          call?
        </p>
      </div>
    </div>
    <div class="buttons">
      <button class="vyn-button vyn-secondary" (click)="leaveCall.emit()">Leave Call</button>
      <button class="vyn-button vyn-primary" (click)="stayInCall.emit()">Stay in call</button>
    </div>
  `,
  styles: `
    :host {
      display: block;
      max-width: 400px;
      padding: 16px;
      border-radius: var(--radius-200);
      background: var(--color-surface-floating);
      box-shadow:
        0 0 0 1px var(--color-border-muted),
        var(--shadow-300);
      pointer-events: auto;
    }
    .text {
      display: flex;
      gap: 12px;
    }
    strong {
      font: var(--type-name);
    }
    p {
      margin: 4px 0 0;
      color: var(--color-text-secondary);
      font: var(--type-second-line);
    }
    .buttons {
      display: flex;
      flex-wrap: wrap;
      justify-content: flex-end;
      gap: 8px;
      margin-top: 16px;
    }
  `,
})
export class CallAloneWarningComponent {
  readonly secondsRemaining = input.required<number>();

  readonly leaveCall = output();
  readonly stayInCall = output();
}
