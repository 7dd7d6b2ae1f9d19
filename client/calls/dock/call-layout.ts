import { Service, signal } from '@angular/core';

import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { CallLayoutMode } from '../view/call-layout-mode';

const KEY = 'call-layout-mode';

/** How the person wants to see calls; it is remembered for the next one. */
@Service()
export class CallLayout {
  private readonly mode = signal(storedMode());
  readonly selectedLayoutMode = this.mode.asReadonly();

  readonly updateLayout = (mode: CallLayoutMode): void => {
    this.mode.set(mode);
    BrowserStorageService.setLocalStorageItem(KEY, mode);
  };
}

function storedMode(): CallLayoutMode {
  const stored = BrowserStorageService.getLocalStorageItem(KEY);
  return Object.values(CallLayoutMode).find((mode) => mode === stored) ?? CallLayoutMode.Auto;
}
