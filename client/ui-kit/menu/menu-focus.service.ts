import { InputModalityDetector } from '@angular/cdk/a11y';
import { DOCUMENT, Service, inject } from '@angular/core';

const RIGHT_BUTTON = 2;

/**
 * Menus of right clicks take the focus and, unlike those of buttons, don't give it back: this does it for them,
 * on their opening and closing.
 */
@Service()
export class MenuFocus {
  private readonly document = inject(DOCUMENT);
  private readonly input = inject(InputModalityDetector);
  private pressedFrom: Element | null = null;
  private before: Element | null = null;

  constructor() {
    // The click itself moves the focus to what it hits.
    this.document.addEventListener(
      'mousedown',
      ({ button, ctrlKey }) => {
        if (button === RIGHT_BUTTON || ctrlKey) {
          this.pressedFrom = this.document.activeElement;
        }
      },
      { capture: true },
    );
  }

  /** Whoever has gone on elsewhere stays there. */
  follow(isOpen: boolean): void {
    const focused = this.document.activeElement;
    if (isOpen) {
      this.before = this.input.mostRecentModality === 'mouse' ? this.pressedFrom : focused;
    } else if (!focused || focused === this.document.body || focused.closest('.cdk-overlay-container')) {
      (this.before as HTMLElement | null)?.focus({ preventScroll: true });
    }
  }
}
