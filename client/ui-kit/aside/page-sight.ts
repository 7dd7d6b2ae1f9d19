import { Service, inject, signal } from '@angular/core';

import { BrowserWindowService } from '@client/core/window/browser-window.service';

import { DialogService } from '../dialog/dialog.service';

interface FloatingPanel {
  readonly host: Element;
  /** Whether it leaves next to nothing of its surroundings free. */
  readonly hidesPage: boolean;
  readonly anchor: 'left' | 'right';
}

/** Knows whether people see what is open on the page: the window may be inactive, or something lies above it. */
@Service()
export class PageSight {
  private readonly windowIsActive = inject(BrowserWindowService).windowIsActive;
  private readonly dialogs = inject(DialogService);
  private readonly panels = signal<readonly FloatingPanel[]>([]);

  isSeen(part: Element): boolean {
    return this.windowIsActive() && !this.dialogs.hidesPage() && !this.panels().some(isAbove(part));
  }

  /** Notes a panel that lies above its surroundings, until the returned function is called. */
  hideBehind(panel: FloatingPanel): () => void {
    this.panels.update((panels) => [...panels, panel]);
    return () => this.panels.update((panels) => panels.filter((one) => one !== panel));
  }
}

/** A panel hides what is beside it, and not what is in it. At the right, the panel of a conversation lies below it. */
const isAbove =
  (part: Element) =>
  ({ host, hidesPage, anchor }: FloatingPanel): boolean => {
    const below = hidesPage ? part : anchor === 'right' ? part.closest('aside') : null;
    return !host.contains(part) && host.parentElement?.contains(below) === true;
  };
