import { Component, input } from '@angular/core';

import { FocusOnShowDirective } from '@client/ui-kit/field/focus-on-show.directive';
import { IconComponent, Mark } from '@client/ui-kit/icons';

/** What every view of an invitation has: the mark, a title and a text, above its own content. */
@Component({
  selector: 'halvio-invite-step',
  imports: [FocusOnShowDirective, IconComponent],
  template: `
    <vyn-icon class="color-zib-theme" [icon]="icons.Mark" />
    <h2 tabindex="-1" vynFocusOnShow>{{ heading() }}</h2>
    <p>{{ text() }}</p>
    <ng-content />
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: 16px;
      align-items: center;
      max-width: 760px;
      margin: 0 auto;
      padding: 24px 0;
    }

    vyn-icon {
      --vyn-icon-size: 40px;
    }

    h2,
    p {
      max-width: 482px;
      overflow-wrap: anywhere;
      text-align: center;
    }

    h2 {
      font: var(--type-heading);
    }

    p {
      margin-bottom: 8px;
      color: var(--color-text-secondary);
    }
  `,
})
export class InviteStepComponent {
  readonly heading = input.required<string>();
  readonly text = input.required<string>();

  protected readonly icons = { Mark };
}
