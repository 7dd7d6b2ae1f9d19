import { Component, input, output } from '@angular/core';

import { ButtonComponent } from '../button/button.component';
import { Close_Large } from '../icons/generated/Close_Large';

/** A bordered token with a button that dismisses it; what that means is up to the parent. */
@Component({
  selector: 'vyn-chip',
  imports: [ButtonComponent],
  template: `
    <div class="chip-container">
      <span class="chip-content"><ng-content /></span>
      <button
        class="vyn-button vyn-tertiary small-button"
        [attr.aria-label]="dismissLabel() || 'Remove'"
        [disabled]="!canDismiss()"
        [icon]="icons.Close_Large"
        (click)="dismiss.emit($event)"
      ></button>
    </div>
  `,
  styleUrl: './chip.component.scss',
})
export class ChipComponent {
  readonly canDismiss = input(true);
  readonly dismissLabel = input<string>();
  readonly dismiss = output<MouseEvent>();

  protected readonly icons = { Close_Large };
}
