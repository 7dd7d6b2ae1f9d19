import { Service, inject, signal } from '@angular/core';

import { BrowserWindowService } from '@client/core/window/browser-window.service';

import { DialogService } from '../dialog/dialog.service';

/** Knows whether people see what is open on the page: the window may be inactive, or something lies above it. */
@Service()
export class PageSight {
  private readonly windowIsActive = inject(BrowserWindowService).windowIsActive;
  private readonly dialogs = inject(DialogService);
  private readonly panels = signal<readonly Element[]>([]);

  /** A panel hides what is beside it, and not what is in it. */
  isSeen(part: Element): boolean {
    const isHiddenBy = (panel: Element) => panel.parentElement?.contains(part) && !panel.contains(part);
    return this.windowIsActive() && !this.dialogs.hidesPage() && !this.panels().some(isHiddenBy);
  }

  /** Notes a panel that leaves next to nothing of its surroundings free, until the returned function is called. */
  hideBehind(panel: Element): () => void {
    this.panels.update((panels) => [...panels, panel]);
    return () => this.panels.update((panels) => panels.filter((one) => one !== panel));
  }
}
