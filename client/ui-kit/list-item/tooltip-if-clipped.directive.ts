import { Directive, ElementRef, effect, inject, input } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

/** Gives the tooltip of the same element its text only while the element's content is cut off. */
@Directive({
  selector: '[vynTooltipIfClipped]',
  // Measured when the pointer or the focus arrives, since panels can change their width. Measuring every text
  // that appears would slow long lists down.
  // What can be clipped is a name or a text that somebody has written, in any script.
  host: { dir: 'auto', '(pointerenter)': 'measure()', '(focus)': 'showToKeyboard()' },
})
export class TooltipIfClippedDirective {
  readonly tooltip = input.required<string>();
  /** The element with the text, if the tooltip belongs to another one that lies over it. */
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
      // Waits until the element shows its new text.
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
