import { Directive, ElementRef, effect, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

/** Gives the tooltip of the same element its text only while the element's content is cut off. */
@Directive({
  selector: '[vynTooltipIfClipped]',
  // Panels change their width, so what counts is the moment in which somebody comes to it. Measuring every text
  // that appears would make long lists stutter.
  host: { '(pointerenter)': 'measure()', '(focus)': 'showToKeyboard()' },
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
      this.platformTooltip.message = '';
      if (!this.host.matches(':hover')) {
        return;
      }
      // The element shows its new text only after this turn.
      const timer = setTimeout(() => this.measure());
      onCleanup(() => clearTimeout(timer));
    });
  }

  protected showToKeyboard(): void {
    if (this.host.matches(':focus-visible')) {
      this.measure();
      this.platformTooltip.show();
    }
  }

  protected measure(): void {
    const { scrollWidth, clientWidth, scrollHeight, clientHeight } = this.clippedElement() ?? this.host;
    const isClipped = scrollWidth > clientWidth || scrollHeight > clientHeight;
    this.platformTooltip.message = isClipped ? this.tooltip() : '';
  }
}
