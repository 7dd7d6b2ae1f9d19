import { OverlayContainer } from '@angular/cdk/overlay';
import { Service, inject } from '@angular/core';

/** Tells hover toolbars whether a menu is open, so that they stay away meanwhile. */
@Service()
export class MenuService {
  private readonly overlays = inject(OverlayContainer);

  /** With a selector, an open panel that matches it (the caller's own, say) makes the answer false. */
  hasOpenMenu(exceptSelector?: string): boolean {
    const container = this.overlays.getContainerElement();
    if (!container.querySelector('menu')) {
      return false;
    }
    return !exceptSelector || !container.querySelector(exceptSelector);
  }
}
