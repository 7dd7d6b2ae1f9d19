import { Service, signal } from '@angular/core';

import { BrowserStorageService } from '../storage/browser-storage.service';

const TARGETS_BLUE_API = 'targets-blue-api';

/** The client's side of the desktop bridge. In a page without a host every call does nothing. */
@Service()
export class ElectronServiceBus {
  readonly isElectronApp = 'halvioDesktop' in window;

  /** Developers' switch between the primary and the alternate backend. */
  readonly targetsBlueApi = signal(
    BrowserStorageService.getLocalStorageItem(TARGETS_BLUE_API) === 'true',
  ).asReadonly();

  /** The machine sleeps, or its screen is locked: the session isn't refreshed then. */
  readonly isSuspended = signal(false).asReadonly();
  readonly isLocked = signal(false).asReadonly();

  logDebug(..._values: unknown[]): void {
    return;
  }
  logInfo(..._values: unknown[]): void {
    return;
  }
  logWarn(..._values: unknown[]): void {
    return;
  }
  logError(..._values: unknown[]): void {
    return;
  }

  /** The desktop menu offers "Search" only while its feature is on. */
  setSearchEnabled(_enabled: boolean): void {
    return;
  }
}
