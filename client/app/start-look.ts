import { DOCUMENT, Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { filter, fromEvent, take } from 'rxjs';

import { WindowToken } from '@client/core/environment/window-token';
import { BrowserStorageService } from '@client/core/storage/browser-storage.service';
import { ThemeService } from '@client/ui-kit/theme/theme.service';

const KEY = 'start-look';
/** The distances of the shell's main surface from the window's edges. */
const PLACE = ['--start-top', '--start-right', '--start-left'] as const;
const COLORS = [
  '--color-surface-background',
  '--color-surface-flat',
  '--color-border-primary',
  '--color-text-secondary',
];

/**
 * Handles the picture that the index page shows while the client loads. It is removed with the client's first
 * page, which stores the colours and measures for the next start.
 */
@Service()
export class StartLook {
  private readonly document = inject(DOCUMENT);
  private readonly theme = inject(ThemeService);

  constructor() {
    inject(Router)
      .events.pipe(
        filter((event) => event instanceof NavigationEnd),
        take(1),
        takeUntilDestroyed(),
      )
      .subscribe(() => this.end());
    fromEvent(inject(WindowToken), 'pagehide')
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.leave());
  }

  private end(): void {
    this.document.getElementById('start')?.remove();
    const { style } = this.document.documentElement;
    [...PLACE, ...COLORS].forEach((name) => style.removeProperty(name));
  }

  private leave(): void {
    const sheet = this.document.querySelector('halvio-shell main')?.getBoundingClientRect();
    const theme = getComputedStyle(this.document.body);
    if (!sheet) {
      return;
    }
    const { clientWidth } = this.document.documentElement;
    const place = [sheet.top, clientWidth - sheet.right, sheet.left];
    const variables = Object.fromEntries([
      ...PLACE.map((name, index) => [name, `${place[index]}px`]),
      ...COLORS.map((name) => [name, theme.getPropertyValue(name)]),
    ]);
    BrowserStorageService.setLocalStorageItem(
      KEY,
      JSON.stringify({ isDark: this.theme.isDark(), variables }),
    );
  }
}
