import { Component, input } from '@angular/core';

import { Integration } from '@common/protocol/org-records';

/** Says why an app isn't at work. Nothing shows for one that is. */
@Component({
  selector: 'halvio-app-status',
  template: `
    @switch (status()) {
      @case ('Disabled') {
        <span>Disabled</span>
      }
      @case ('PendingInstall') {
        <span class="warning">Pending install</span>
      }
    }
  `,
  styles: `
    :host {
      flex: none;
    }

    span {
      padding: 2px 6px;
      border-radius: var(--radius-050);
      background: var(--color-background-badge-muted);
      color: var(--color-text-secondary);
      font: var(--type-label);
    }

    .warning {
      background: var(--color-background-warning);
      color: var(--color-text-warning);
    }
  `,
})
export class AppStatusComponent {
  readonly status = input.required<Integration['status']>();
}
