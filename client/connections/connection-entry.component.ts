import { Component, input } from '@angular/core';

import { IconComponent } from '@client/ui-kit/icons';
import { Icon } from '@client/ui-kit/icons/icon';

/** The head of a proposal or of an entry in the log. Details are its content. */
@Component({
  selector: 'halvio-connection-entry',
  imports: [IconComponent],
  template: `
    <vyn-icon [class]="'icon-callout large-callout icon-callout-' + color()" [icon]="icon()" />
    <div class="texts">
      <strong>{{ heading() }}</strong>
      <span class="line">{{ line() }}</span>
      <div class="details"><ng-content /></div>
    </div>
  `,
  styles: `
    :host {
      display: flex;
      gap: 12px;
      align-items: flex-start;
      padding: 16px;
    }

    vyn-icon {
      flex: none;
    }

    .texts {
      display: grid;
      flex: 1;
      grid-template-columns: minmax(0, 1fr);
      min-width: 0;
      overflow-wrap: anywhere;
    }

    strong {
      font: var(--type-strong);
    }

    .line {
      color: var(--color-text-secondary);
      font: var(--type-second-line);
    }

    .details {
      display: grid;
      gap: 8px;
      margin-top: 8px;

      &:empty {
        display: none;
      }
    }
  `,
})
export class ConnectionEntryComponent {
  readonly icon = input.required<Icon>();
  /** The name of a callout's colour, such as "teal". */
  readonly color = input.required<string>();
  readonly heading = input.required<string>();
  readonly line = input.required<string>();
}
