import { inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';
import { BrowserStorageService } from '../storage/browser-storage.service';

/**
 * Whether a panel at the right of the shell is open; the next page remembers it. Each closes when another one
 * opens. Create it in a field: it uses `inject`.
 */
export class RightPanel {
  private readonly bus = inject(ServiceBus);
  private readonly held = signal(false);
  readonly isOpen = this.held.asReadonly();

  constructor(
    private readonly id: string,
    private readonly storageKey: string,
    private readonly onClose?: () => void,
  ) {
    this.held.set(BrowserStorageService.getLocalStorageItem(storageKey) === 'true');
    this.bus
      .on('right-panel:opened')
      .pipe(takeUntilDestroyed())
      .subscribe((opened) => {
        if (opened !== id) {
          this.close();
        }
      });
  }

  open(): void {
    this.remember(true);
    this.bus.publish('right-panel:opened', this.id);
  }

  close(): void {
    this.onClose?.();
    this.remember(false);
  }

  toggle(): void {
    if (this.isOpen()) {
      this.close();
    } else {
      this.open();
    }
  }

  private remember(isOpen: boolean): void {
    this.held.set(isOpen);
    BrowserStorageService.setLocalStorageItem(this.storageKey, String(isOpen));
  }
}

/** Closes whichever panel is open. */
export const closeRightPanels = (bus: ServiceBus) => bus.publish('right-panel:opened', '');
