import { Directive, ElementRef, effect, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

/** Gives the tooltip of the same element its text only while the element's content is cut off. */
@Directive({
  selector: '[vynTooltipIfClipped]',
  // Panels change their width, so what counts is the moment in which somebody points at it.
  host: { '(pointerenter)': 'measure()' },
})
export class TooltipIfClippedDirective {
  readonly tooltip = input.required<string>();
  /** Where the text stands, if something else lies over it and has the tooltip. */
  readonly clippedElement = input<HTMLElement>();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly platformTooltip = inject(MatTooltip);

  constructor() {
    effect((onCleanup) => {
      this.tooltip();
      // The element shows its new text only after this turn.
      const timer = setTimeout(() => this.measure());
      onCleanup(() => clearTimeout(timer));
    });
  }

  protected measure(): void {
    const { scrollWidth, clientWidth, scrollHeight, clientHeight } = this.clippedElement() ?? this.host;
    const isClipped = scrollWidth > clientWidth || scrollHeight > clientHeight;
    this.platformTooltip.message = isClipped ? this.tooltip() : '';
  }
}
