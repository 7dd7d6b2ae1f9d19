import { OverlayContainer } from '@angular/cdk/overlay';
import { Service, inject } from '@angular/core';

/** Tells whether a menu is open, so that toolbars that show on hover stay hidden. */
@Service()
export class MenuService {
  private readonly overlays = inject(OverlayContainer);

  /** Returns false if an open panel matches the selector, which may be the caller's own. */
  hasOpenMenu(exceptSelector?: string): boolean {
    const container = this.overlays.getContainerElement();
    if (!container.querySelector('menu')) {
      return false;
    }
    return !exceptSelector || !container.querySelector(exceptSelector);
  }
}
