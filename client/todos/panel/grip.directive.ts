import { CdkDragHandle } from '@angular/cdk/drag-drop';
import { Directive, inject } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

/** The handle by which something in the panel is moved. It says so until somebody takes it. */
@Directive({
  selector: '[halvioGrip]',
  hostDirectives: [CdkDragHandle, { directive: MatTooltip, inputs: ['matTooltip: halvioGrip'] }],
  host: { '(pointerdown)': 'tooltip.hide(0)' },
})
export class GripDirective {
  protected readonly tooltip = inject(MatTooltip);
}
