import { InputModalityDetector } from '@angular/cdk/a11y';
import { DOCUMENT, Service, inject } from '@angular/core';

const RIGHT_BUTTON = 2;

/** Gives the focus back after a menu that a right click has opened. Menus of buttons do that themselves. */
@Service()
export class MenuFocus {
  private readonly document = inject(DOCUMENT);
  private readonly input = inject(InputModalityDetector);
  private pressedFrom: Element | null = null;
  private before: Element | null = null;

  constructor() {
    // Remembers the focused element before the click moves the focus.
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

  /**
   * Follows the opening and closing of a menu. If the person has already focused something else, that stays
   * focused.
   */
  follow(isOpen: boolean): void {
    const focused = this.document.activeElement;
    if (isOpen) {
      this.before = this.input.mostRecentModality === 'mouse' ? this.pressedFrom : focused;
    } else if (!focused || focused === this.document.body || focused.closest('.cdk-overlay-container')) {
      (this.before as HTMLElement | null)?.focus({ preventScroll: true });
    }
  }
}
