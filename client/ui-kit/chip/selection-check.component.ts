import { Component, input, linkedSignal } from '@angular/core';

import { IconComponent } from '../icons/icon.component';
import { Check_Small } from '../icons/generated/Check_Small';

/** A round check mark that is drawn when its state changes to checked. */
@Component({
  selector: 'vyn-selection-check',
  imports: [IconComponent],
  template: '<vyn-icon class="check" [icon]="icons.Check_Small" />',
  styleUrl: './selection-check.component.scss',
  host: {
    'aria-hidden': 'true',
    '[class.is-checked]': 'checked()',
    '[class.is-animated]': 'isAnimated()',
  },
})
export class SelectionCheckComponent {
  readonly checked = input(false);

  protected readonly icons = { Check_Small };
  /** A mark that is checked from the start appears without the animation. */
  protected readonly isAnimated = linkedSignal<boolean, boolean>({
    source: this.checked,
    computation: (_, before) => before !== undefined,
  });
}
