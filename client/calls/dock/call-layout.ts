/*
 * Keeps the chosen layout and theme of calls in signals, and writes each choice to the browser's
 * storage as well. Storage is read once, when the service is created; after that, readers follow
 * the signals.
 */
import { Service, signal } from '@angular/core';

import { BrowserStorageService } from '@client/core/storage/browser-storage.service';

import { CallLayoutMode } from '../view/call-layout-mode';
import { CALL_THEMES, CallTheme } from '../view/call-theme';

const KEY = 'call-layout-mode';
const THEME_KEY = 'call-theme';

/** How the person wants to see calls; it is remembered for the next one. */
@Service()
export class CallLayout {
  private readonly mode = signal(storedMode());
  readonly selectedLayoutMode = this.mode.asReadonly();

  private readonly colour = signal(storedTheme());
  readonly theme = this.colour.asReadonly();

  /**
   * An arrow function, so it can be handed on as a callback without losing `this`.
   */
  readonly updateTheme = (theme: CallTheme): void => {
    this.colour.set(theme);
    BrowserStorageService.setLocalStorageItem(THEME_KEY, theme);
  };

  readonly updateLayout = (mode: CallLayoutMode): void => {
    this.mode.set(mode);
    BrowserStorageService.setLocalStorageItem(KEY, mode);
  };
}

function storedMode(): CallLayoutMode {
  const stored = BrowserStorageService.getLocalStorageItem(KEY);
  // A missing or unknown value matches no mode, and then `Auto` applies.
  return Object.values(CallLayoutMode).find((mode) => mode === stored) ?? CallLayoutMode.Auto;
}

function storedTheme(): CallTheme {
  const stored = BrowserStorageService.getLocalStorageItem(THEME_KEY);
  return CALL_THEMES.find((theme) => theme === stored) ?? 'default';
}
