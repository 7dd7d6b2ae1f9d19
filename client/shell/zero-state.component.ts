import { Component } from '@angular/core';

import { IconComponent, Mark } from '@client/ui-kit/icons';

/** Shows in the place of a conversation while none is open. Its content tells why. */
@Component({
  selector: 'halvio-zero-state',
  imports: [IconComponent],
  template: `
    <vyn-icon [icon]="icons.Mark" />
    <h1>Welcome to Halvio</h1>
    <p><ng-content /></p>
  `,
  styles: `
    :host {
      display: grid;
      justify-items: center;
      gap: 8px;
      margin: auto;
      padding: 20px;
      text-align: center;
    }

    vyn-icon {
      --vyn-icon-size: 56px;

      margin-bottom: 12px;
      color: var(--color-zib-theme);
    }

    p {
      color: var(--color-text-secondary);
    }
  `,
})
export class ZeroStateComponent {
  protected readonly icons = { Mark };
}
