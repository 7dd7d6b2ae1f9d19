/*
 * Shows a name with projected content behind it and, below, an e-mail address if there is one.
 * Both texts are cut with an ellipsis when space is short, and their tooltips get the full text.
 * The host's zero min-width lets it shrink inside a flex row; without it a long name could push
 * the row wider.
 */
import { Component, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';

/** The name of a person with their e-mail address below it. Marks behind the name are its content. */
@Component({
  selector: 'halvio-person-lines',
  imports: [MatTooltip, TooltipIfClippedDirective],
  template: `
    <p class="name">
      <span matTooltip vynTooltipIfClipped [tooltip]="name()">{{ name() }}</span>
      <ng-content />
    </p>
    @if (email(); as email) {
      <p class="email" matTooltip vynTooltipIfClipped [tooltip]="email">{{ email }}</p>
    }
  `,
  styles: `
    :host {
      flex: 1;
      min-width: 0;
    }

    p {
      margin: 0;
    }

    .name {
      display: flex;
      gap: 4px;
      align-items: center;
      font: var(--type-strong);
    }

    .name > span,
    .email {
      overflow: hidden;
      text-overflow: ellipsis;
      white-space: nowrap;
    }

    .email {
      color: var(--color-text-secondary);
      font: var(--type-second-line);
    }
  `,
})
export class PersonLinesComponent {
  readonly name = input.required<string>();
  /**
   * Undefined or empty leaves out the second line altogether.
   */
  readonly email = input<string>();
}
