import { Component } from '@angular/core';

/** Marks what the two orgs haven't agreed on yet. */
@Component({
  selector: 'halvio-pending-amendment',
  template: 'Pending amendment',
  styles: `
    :host {
      flex: none;
      padding: 1px 6px;
      border-radius: var(--radius-050);
      background: var(--color-background-badge-warning);
      color: var(--color-text-badge-warning);
      font: var(--type-label);
    }
  `,
})
export class PendingAmendmentComponent {}
