import { Component, effect, input, linkedSignal } from '@angular/core';

import { AlertBaseDirective } from './alert-base.directive';

/** Says how many alerts of a corner wait for a place. */
@Component({
  selector: 'vyn-pending-alerts',
  template: '<div class="pill">{{ shownCount() }} more</div>',
  styles: `
    .pill {
      width: min(376px, var(--card-room));
      padding: 5px 16px;
      border-radius: 15px;
      background: color-mix(in srgb, var(--color-background-default) 80%, transparent);
      backdrop-filter: blur(22px);
      color: var(--color-text-primary);
      font-size: 13px;
      font-weight: 550;
      line-height: 20px;
      text-align: center;
    }
  `,
  host: { role: 'status' },
})
export class PendingAlertsComponent extends AlertBaseDirective {
  readonly alertCount = input.required<number>();

  /** Keeps the last number while the line fades out, so that nobody reads "0 more". */
  protected readonly shownCount = linkedSignal<number, number>({
    source: this.alertCount,
    computation: (count, before) => count || (before?.value ?? 0),
  });

  constructor() {
    super();
    effect(() => {
      if (this.alertCount() === 0) {
        this.close();
      }
    });
  }
}
