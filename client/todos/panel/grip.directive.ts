import { CdkDragHandle } from '@angular/cdk/drag-drop';
import { Directive, inject } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { DragKeysDirective } from '@client/ui-kit/scroll/drag-keys.directive';

/** The handle by which something in the panel is moved. It says so until somebody takes it. */
@Directive({
  selector: '[halvioGrip]',
  hostDirectives: [
    CdkDragHandle,
    DragKeysDirective,
    { directive: MatTooltip, inputs: ['matTooltip: halvioGrip'] },
  ],
  host: {
    role: 'button',
    tabindex: '0',
    '[attr.aria-label]': 'tooltip.message',
    '(pointerdown)': 'tooltip.hide(0)',
  },
})
export class GripDirective {
  protected readonly tooltip = inject(MatTooltip);
}
