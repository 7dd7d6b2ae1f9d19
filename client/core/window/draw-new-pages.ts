import { ApplicationRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { filter } from 'rxjs';

/**
 * Draws a page as soon as the router has created it. Its fields and buttons are there before that, but don't know yet
 * what they show and do, so that they would lose what somebody types. Call it in the constructor of the root component.
 */
export function drawNewPages(): void {
  const app = inject(ApplicationRef);
  inject(Router)
    .events.pipe(
      filter((event) => event instanceof NavigationEnd),
      takeUntilDestroyed(),
    )
    .subscribe(() => queueMicrotask(() => app.destroyed || app.tick()));
}
