import { Directive, input, linkedSignal, signal } from '@angular/core';

/** A part of a long list that costs nothing while nobody sees it: the browser leaves it out. */
@Directive({
  selector: '[halvioOffScreen]',
  host: {
    '[style.content-visibility]': '"auto"',
    '[style.contain-intrinsic-height]': '`auto ${heldHeight()}px`',
    '(contentvisibilityautostatechange)': 'followBrowser($event)',
  },
})
export class OffScreenDirective {
  /** The height of the part, as far as that is known before it is drawn. */
  readonly halvioOffScreen = input.required<number>();

  private readonly isSkipped = signal(false);

  /**
   * Keeps its value while the part is on screen: a new one turns the browser's scroll anchoring off, and what
   * somebody reads would jump.
   */
  protected readonly heldHeight = linkedSignal<{ height: number; isSkipped: boolean }, number>({
    source: () => ({ height: this.halvioOffScreen(), isSkipped: this.isSkipped() }),
    computation: ({ height, isSkipped }, before) => (isSkipped || !before ? height : before.value),
  });

  protected followBrowser(event: Event): void {
    // The parts within report to it too.
    if (event.target === event.currentTarget) {
      this.isSkipped.set((event as ContentVisibilityAutoStateChangeEvent).skipped);
    }
  }
}
