import { Directive, ElementRef, effect, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

/** Gives the tooltip of the same element its text only while the element's content is cut off. */
@Directive({ selector: '[vynTooltipIfClipped]' })
export class TooltipIfClippedDirective {
  readonly tooltip = input.required<string>();

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const platformTooltip = inject(MatTooltip);
    effect((onCleanup) => {
      const text = this.tooltip();
      // The element shows its new text only after this turn.
      const timer = setTimeout(() => {
        const isClipped = host.scrollWidth > host.clientWidth || host.scrollHeight > host.clientHeight;
        platformTooltip.message = isClipped ? text : '';
      });
      onCleanup(() => clearTimeout(timer));
    });
  }
}
